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
  const canvas = Object.assign(document.createElement('canvas'), { width: wide * scale, height: high * scale });
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  if (!photo) throw new Error('No photo of this drawing');
  return new File([photo], file.name.replace(/\.svg$/i, '.png'), { type: photo.type });
}
