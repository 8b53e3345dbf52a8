import { PlatformImage } from '../PlatformImage';
import type { BottomHalfModalProps } from './bottomHalfModalProps';

type SheetPictureProps = Pick<BottomHalfModalProps, 'imageUrl' | 'imageHeight' | 'imageMode'>;

export function SheetPicture({ imageUrl, imageHeight = 300, imageMode = 'contain' }: SheetPictureProps) {
  if (!imageUrl) return null;
  return (
    <PlatformImage
      source={typeof imageUrl === 'number' ? imageUrl : { uri: imageUrl }}
      resizeMode={imageMode}
      style={{ height: imageHeight, width: '100%', alignSelf: 'center', marginVertical: 20 }}
    />
  );
}
