import { whenCalled } from '@/data/whenCalled';

/** The home page does without. */
const board = () => import('./visionBoard');

/** The pictures, videos and links that a folder's members have pinned to it. */
export class VisionBoardModel {
  static addImageUrlToGoal = whenCalled(board, 'addImageUrlToGoal');
  static addPictures = whenCalled(board, 'addPictures');
  static getPictures = whenCalled(board, 'getPictures');
  static savePictureCaption = whenCalled(board, 'savePictureCaption');
  static deletePicture = whenCalled(board, 'deletePicture');
}
