import type { PostRecord } from '../records';

/** Where in its folder lies what a post was made from. */
export const itemOfPost = ({ attachmentCollectionName, attachmentId }: Partial<PostRecord>): string =>
  `${attachmentCollectionName === 'diary' ? 'diary' : 'images'}/${attachmentId}`;
