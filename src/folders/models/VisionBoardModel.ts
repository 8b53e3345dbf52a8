import * as board from './visionBoard';

/** The pictures, videos and links that a folder's members have pinned to it. */
export class VisionBoardModel {
  static addImageUrlToGoal = board.addImageUrlToGoal;
  static addPictures = board.addPictures;
  static getPictures = board.getPictures;
  static savePictureCaption = board.savePictureCaption;
  static deletePicture = board.deletePicture;
}
