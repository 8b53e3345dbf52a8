const PATIENCE = 3000;

/** The frame at 200 ms. Null where the page can't play the video. */
export async function stillOf(address: string): Promise<Blob | null> {
  const video = document.createElement('video');
  video.muted = true;
  video.preload = 'auto';
  const isThere = await new Promise<boolean>((resolve) => {
    video.onseeked = () => resolve(true);
    video.onerror = () => resolve(false);
    setTimeout(() => resolve(false), PATIENCE);
    video.onloadeddata = () => {
      video.currentTime = 0.2;
    };
    video.src = address;
  });
  if (!isThere) return null;
  const canvas = document.createElement('canvas');
  canvas.width = video.videoWidth;
  canvas.height = video.videoHeight;
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.8));
}
