import { storage } from '@/data/backend';
import type { VideoDetails } from '../records';
import { isBareVideo, type ShownMedia, videoOfThumbnail } from '../rules/mediaAddress';

const found = new Map<string, VideoDetails>();

/** The video behind a still picture; null for other pictures, and while the storage can't tell. */
export async function getVideoDetailsFromThumbnail(address?: string | null): Promise<VideoDetails | null> {
  const video = address ? videoOfThumbnail(address) : null;
  if (!video) return null;
  const known = found.get(video.name);
  if (known) return known;
  try {
    const url: string = await (await storage()).ref().child(video.name).getDownloadURL();
    const details = { url, height: video.height, width: video.width };
    found.set(video.name, details);
    return details;
  } catch {
    return null;
  }
}

/** The address that plays; null for a picture. */
export async function findVideo(media: ShownMedia): Promise<string | null> {
  const { imageUrl, thumbnail, uri } = media;
  if (thumbnail) return uri ?? null;
  if (isBareVideo(media)) return imageUrl ?? null;
  return (await getVideoDetailsFromThumbnail(imageUrl))?.url ?? null;
}
