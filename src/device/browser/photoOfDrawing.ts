/** Pixels of its longer side. */
const SIZE = 1024;

/**
 * A few bytes of a drawing can keep a page at work for minutes, and phones draw none: others get a photo of it. Rejects for
 * what can't be drawn.
 */
export async function photoOfDrawing(file: File): Promise<File> {
  const page = new DOMParser().parseFromString(await file.text(), 'image/svg+xml');
  const root = page.documentElement as Element as SVGSVGElement;
  // Programs also say it in millimetres. Where none is said, Firefox gives next to nothing.
  const pixels = (side: SVGAnimatedLength) => Math.round(side.baseVal.value) || 300;
  const box = root.getAttribute('viewBox') ?? `0 0 ${pixels(root.width)} ${pixels(root.height)}`;
  const [, , wide = 1, high = 1] = box
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  const scale = SIZE / Math.max(wide, high);
  // Some browsers draw none that says no size.
  root.setAttribute('viewBox', box);
  root.setAttribute('width', `${wide * scale}`);
  root.setAttribute('height', `${high * scale}`);

  const image = new Image();
  // From another kind of address, browsers give out no photo of what holds words as pages do.
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(page))}`;
  await image.decode();
  return photoOf(image, wide * scale, high * scale, file.name);
}

/** Pixels of its longer side. */
const MOST_OF_PICTURE = 4096;

/** Nor do pages show anybody a JPEG XL or a TIFF, which can hold as much. Rejects where the browser reads none. */
export async function photoOfRareKind(file: File): Promise<File> {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, MOST_OF_PICTURE / Math.max(picture.width, picture.height));
  return photoOf(picture, picture.width * scale, picture.height * scale, file.name);
}

async function photoOf(picture: CanvasImageSource, width: number, height: number, name: string): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  if (!photo) throw new Error('No photo of this picture');
  return new File([photo], name.replace(/\.(svg|jxl|tiff?)$/i, '.png'), { type: photo.type });
}
