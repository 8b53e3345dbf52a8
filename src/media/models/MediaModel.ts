import { whenCalled } from '@/data/whenCalled';
import * as opening from './opening';
import * as uploads from './uploads';
import * as videos from './videos';

/** Most people never search the web from here: the home page does without. */
const pages = () => import('./webPages');

/** Pictures, videos, files and links: choosing, storing and finding them. */
export class MediaModel {
  static pickFile = uploads.pickFile;
  static storeFile = uploads.storeFile;
  static keepPicture = uploads.keepPicture;
  static openOnPhone = opening.openOnPhone;
  static openInWindow = opening.openInWindow;
  static sayItDidntOpen = opening.sayItDidntOpen;
  static findVideo = videos.findVideo;
  static getVideoDetailsFromThumbnail = videos.getVideoDetailsFromThumbnail;

  static findImages = whenCalled(pages, 'findImages');
  static getLinkTitle = whenCalled(pages, 'getLinkTitle');
}
