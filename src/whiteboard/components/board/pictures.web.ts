import { channel } from '@/data/channel';
import { MOST_PIXELS } from '@/data/rules/mostPixels';
import { isWebAddress } from '@/device/rules/links';

type Picture = HTMLImageElement | null;

const pictures = new Map<string, Picture>();
const loaded = channel<[address: string]>();

const isShowable = (address: string) => isWebAddress(address) || address.startsWith('blob:');

/** A canvas unpacks a picture when it first paints it, and the page waits: half a second for a camera's. */
const LARGE = 4_000_000;
/** Some sites hand their pictures to nobody but the page. */
const LARGEST_AS_IT_IS = 16_000_000;

const pixelsOf = ({ naturalWidth, naturalHeight }: HTMLImageElement): number => naturalWidth * naturalHeight;

function request(address: string, isExportable: boolean): Promise<HTMLImageElement> {
  const picture = new Image();
  if (isExportable) picture.crossOrigin = 'anonymous';
  return new Promise((resolve, reject) => {
    picture.onload = () => resolve(picture);
    picture.onerror = reject;
    picture.src = address;
  });
}

/** The browser does it beside the page. */
async function shrunk(picture: HTMLImageElement): Promise<HTMLImageElement> {
  const part = Math.sqrt(LARGE / pixelsOf(picture));
  const [width, height] = [picture.naturalWidth, picture.naturalHeight].map((side) => Math.ceil(side * part));
  const file = await (await fetch(picture.src)).blob();
  const small = await createImageBitmap(file, { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' });
  const canvas = new OffscreenCanvas(small.width, small.height);
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(small);
  return request(URL.createObjectURL(await canvas.convertToBlob({ type: 'image/webp', quality: 0.9 })), true);
}

let turn: Promise<unknown> = Promise.resolve();

/** One at a time, as each takes much memory. */
function shrunkInTurn(picture: HTMLImageElement): Promise<HTMLImageElement> {
  const done = turn.then(() => shrunk(picture));
  turn = done.catch(() => {});
  return done;
}

/** First asked so that it may be exported, too; a site that refuses that may still show it. */
async function load(address: string): Promise<void> {
  // Until it is painted only its size has been read.
  let picture = await request(address, true).catch(() => request(address, false));
  const pixels = pixelsOf(picture);
  if (pixels > MOST_PIXELS) return;
  if (pixels > LARGE) {
    picture = await shrunkInTurn(picture).catch((error) => {
      if (pixels > LARGEST_AS_IT_IS) throw error;
      return picture;
    });
  }
  pictures.set(address, picture);
  loaded.tell(address);
}

/** Tells of each picture that has come. */
export const followPictures = loaded.on;

/** Null until it has come, and for good when it can't be had. */
export function pictureOf(address: string | null | undefined): Picture {
  if (!address || !isShowable(address)) return null;
  if (!pictures.has(address)) {
    pictures.set(address, null);
    void load(address).catch(() => {});
  }
  return pictures.get(address) ?? null;
}
