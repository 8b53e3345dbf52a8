/** Phones load pictures beside all else. */
export { PlatformImage as PictureInTurn } from '@/kit/components/PlatformImage';
