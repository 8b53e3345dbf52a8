import { channel } from '@/data/channel';
import type { KindRecords, RecordChange } from '@/data/records';
import type { PictureItem } from '@/folders/records';
import type { PostItem } from '@/social/records';

/** Shown already; it may be refused later, and then all is as it was before. */
export type NewsState = 'shown' | 'stored' | 'refused';

/** All that views follow: a person's work, and what belongs to everybody. */
export interface NewsRecords extends KindRecords {
  post: PostItem;
  picture: PictureItem;
}

type SharedKind = Exclude<keyof NewsRecords, keyof KindRecords>;

type Named<Item extends { id: string }> = Partial<Item> & Pick<Item, 'id'>;

/** A record as it is by now. Of what belongs to everybody an edit names only the fields that it changed. */
export type News =
  | RecordChange
  | {
      [K in SharedKind]:
        | { kind: K; item: NewsRecords[K]; how: 'made' }
        | { kind: K; item: Named<NewsRecords[K]>; how: 'edited' | 'removed' };
    }[SharedKind];

const told = channel<[news: News, state: NewsState]>();
const underWay = new Set<News>();

/**
 * Each change as it happens. Views that show more than the client store's lists follow it by `useRecords`. What is
 * told as shown is told again with the same object, once it has been stored or refused.
 */
export const recordNews = {
  subscribe: told.on,
  tell(news: News, state: NewsState): void {
    if (state === 'shown') underWay.add(news);
    else underWay.delete(news);
    told.tell(news, state);
  },
  /** Shown, and maybe not known to the backend. */
  underWay: (): News[] => [...underWay],
};
