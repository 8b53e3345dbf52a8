import type { FileAttachmentItem, StoredFileItem } from '../records';
import { fileEnding, isVideoFile } from './pickedFile';

export function browserAttachment({ name, url }: StoredFileItem, mimeType: string): FileAttachmentItem {
  const isImage = /^image\/(?!svg|jxl|tiff)/.test(mimeType);
  return { name, type: 'file', uri: url, isImage, isVideo: isVideoFile({ name, type: mimeType }), thumbnail: null };
}

/** Phones name photos and videos after the moment. */
export function phoneAttachment(
  { name, url, thumbnail }: StoredFileItem,
  mimeType: string,
  { isDocument, moment }: { isDocument: boolean; moment: number },
): FileAttachmentItem {
  if (isDocument) {
    return { name, type: fileEnding(name), uri: url, isImage: false, isVideo: false, thumbnail: null };
  }
  const isVideo = mimeType.startsWith('video/');
  return { name: `img_${moment}`, type: 'png', uri: url, isImage: true, isVideo, thumbnail };
}
