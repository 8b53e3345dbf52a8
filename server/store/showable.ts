import { buffer } from 'node:stream/consumers';
import { MOST_PIXELS } from '@/data/rules/mostPixels';
import type { Objects, StoredObject } from './objects';
import { letOthersIn } from './slices';

/** Of the longest part that says how large a picture is. */
const AT_ONCE = 64 * 1024;
/**
 * A picture may have this many other notes before that. Cameras write some ten, but keep whole pictures in them: for the
 * second eye, or how far away everything is.
 */
const MOST_NOTES = 200;

/**
 * Browsers unpack a moving picture anew for each of its frames, as long as it is shown: it counts as so many. One of two
 * thousand pixels a side is as large as they get. Of a GIF nobody knows before its end whether it moves.
 */
const MOVING = 16;

/** Browsers go through all of a photo for each pass in which it comes, and a few bytes make one. Programs write a dozen. */
const MOST_PASSES = 100;
/** Between them stand a few notes for each. A file full of these would be looked through for seconds, while a page waits. */
const MOST_MARKS = 10 * MOST_PASSES;
/**
 * Bytes. A file of three kilobytes can lead to thousands of places in itself, and to open it for each would take more than a second,
 * in which a page with such pictures gets nothing else.
 */
const FAR = 1024 * 1024;
/** Of so many: somewhat more than the longest file has. */
const MOST_LOOKS = 120;

type Read = (start: number, most?: number) => Promise<Buffer>;

/** Whether a page can show this picture without keeping whoever looks at it waiting. `network`: of who asked for it. */
export async function isShowable(
  { name, type, size, updatedAt }: StoredObject,
  objects: Objects,
  network: string,
): Promise<boolean> {
  let [from, looks] = [0, 0];
  let held: Buffer = Buffer.alloc(0);
  const read: Read = async (start, most = AT_ONCE) => {
    const end = Math.min(size, start + most);
    if ((start < from || end > from + held.length) && ++looks <= MOST_LOOKS) {
      const bytes = start < size ? objects.read(name, start, Math.min(size, start + FAR) - 1, network) : null;
      [from, held] = [start, bytes ? await buffer(bytes) : Buffer.alloc(0)];
    }
    return looks > MOST_LOOKS ? Buffer.alloc(0) : held.subarray(start - from, Math.max(start, end) - from);
  };
  // Safari draws a PDF as a picture, whatever it begins with.
  if (/pdf/i.test(type)) return false;
  // A few bytes of a drawing can keep each page that shows it at work for minutes, so browsers store photos of them.
  return /svg/i.test(type)
    ? updatedAt <= objects.lastDrawing
    : (await pixelsIn(read)) <= MOST_PIXELS && looks <= MOST_LOOKS;
}

const PHOTOS: [RegExp, string][] = [
  [/^\x89PNG/, 'image/png'],
  [/^\xff\xd8/, 'image/jpeg'],
  [/^GIF/, 'image/gif'],
  [/^RIFF.{4}WEBP/s, 'image/webp'],
  [/^.{4}ftyp.{0,20}avi[fs]/s, 'image/avif'],
];

/** Null for what no page should show, such as drawings, which it would draw anew each time. `asker`: for whom. */
export async function typeOfPhoto(bytes: Buffer, asker: string): Promise<string | null> {
  const start = bytes.toString('latin1', 0, 32);
  const [, type] = PHOTOS.find(([mark]) => mark.test(start)) ?? [];
  const pixels = await pixelsIn(async (at) => {
    // It may have millions of parts.
    await letOthersIn(asker);
    return bytes.subarray(at, at + AT_ONCE);
  });
  return type && pixels && pixels <= MOST_PIXELS ? type : null;
}

/**
 * JPEG XL, bare or in boxes. Browsers have begun to show it, also when it moves or comes in thousands of layers, of which nobody knows
 * before its end, and a dozen bytes can hold one.
 */
const XL = /^(\xff\n|\0{3}\fJXL )/;

/** By its first bytes, whatever its uploader has called it. 0 for what is no picture. */
async function pixelsIn(read: Read): Promise<number> {
  const start = await read(0);
  if (XL.test(start.toString('latin1', 0, 8))) return Number.POSITIVE_INFINITY;
  if (start.length < 32) return 0;
  const word = (from: number, to: number) => start.toString('latin1', from, to);
  if (word(1, 4) === 'PNG')
    return start.readUInt32BE(16) * start.readUInt32BE(20) * ((await isMovingPng(read)) ? MOVING : 1);
  if (start.readUInt16BE(0) === 0xffd8) return pixelsInJpeg(read);
  if (word(0, 3) === 'GIF') return MOVING * (await pixelsInGif(start, read));
  if (word(0, 2) === 'BM') return Math.abs(start.readInt32LE(18) * start.readInt32LE(22));
  if (word(0, 4) === 'RIFF' && word(8, 12) === 'WEBP') return pixelsInWebp(start, word(12, 16));
  if (word(4, 8) === 'ftyp') return pixelsInBoxes(start, read);
  // Icons are small. Of what else there is Safari shows some kinds, such as TIFF.
  return start.readUInt32BE(0) === 0x100 ? 0 : Number.POSITIVE_INFINITY;
}

/** It says so in front of its first frame. */
async function isMovingPng(read: Read): Promise<boolean> {
  for (let at = 8, notes = 0; notes < MOST_NOTES; notes++) {
    const bytes = await read(at);
    const kind = bytes.toString('latin1', 4, 8);
    if (kind === 'IDAT' || bytes.length < 8) return false;
    if (kind === 'acTL') return true;
    at += 12 + bytes.readUInt32BE(0);
  }
  return true;
}

/** What begins a part of a JPEG. No such signs stand within its picture. */
const MARK = /\xff[\xc0-\xcf\xd9-\xfe]/g;

async function pixelsInJpeg(read: Read): Promise<number> {
  for (let at = 2, notes = 0; notes < MOST_NOTES; notes++) {
    const bytes = await read(at);
    if (bytes.length < 10) return 0;
    // Browsers pass over whatever else stands there.
    const place = bytes.toString('latin1').search(MARK);
    if (place < 0 || place > bytes.length - 10) {
      at += place < 0 ? bytes.length - 1 : place;
      continue;
    }
    const kind = bytes[place + 1] ?? 0;
    const isSize = kind >= 0xc0 && kind <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(kind);
    if (isSize) {
      const comesSlowly = (kind & 3) === 2;
      const isQuick = await hasFewPasses(read, at + place, comesSlowly ? 0 : (bytes[place + 9] ?? 0));
      return isQuick ? bytes.readUInt16BE(place + 5) * bytes.readUInt16BE(place + 7) : Number.POSITIVE_INFINITY;
    }
    at += place + 2 + bytes.readUInt16BE(place + 2);
  }
  return Number.POSITIVE_INFINITY;
}

/** Most photos come in one pass with all their `colors`: browsers look for no others behind it. */
async function hasFewPasses(read: Read, start: number, colors: number): Promise<boolean> {
  for (let at = start, passes = 0, marks = 0; ; ) {
    const bytes = await read(at, FAR);
    const text = bytes.toString('latin1');
    if (text.length < 5) return true;
    let next = 0;
    while (next < text.length) {
      MARK.lastIndex = next;
      next = MARK.exec(text)?.index ?? text.length - 1;
      if (next > text.length - 5) break;
      const kind = bytes[next + 1];
      if (kind === 0xd9 || (kind === 0xda && !passes && bytes[next + 4] === colors)) return true;
      if ((kind === 0xda && ++passes > MOST_PASSES) || ++marks > MOST_MARKS) return false;
      next += 2 + bytes.readUInt16BE(next + 2);
    }
    at += next;
  }
}

/** Its first picture may be larger than the whole says. */
async function pixelsInGif(start: Buffer, read: Read): Promise<number> {
  const sizeAt = (bytes: Buffer, at: number) => bytes.readUInt16LE(at) * bytes.readUInt16LE(at + 2);
  const colors = start[10] ?? 0;
  let at = 13 + (colors & 0x80 ? 3 * 2 ** ((colors & 7) + 1) : 0);
  let isInNote = false;
  for (let notes = 0; notes < MOST_NOTES; notes++) {
    const bytes = await read(at);
    if (!isInNote && bytes[0] === 0x2c && bytes.length >= 9) return Math.max(sizeAt(start, 6), sizeAt(bytes, 5));
    if (!isInNote && bytes[0] !== 0x21) return sizeAt(start, 6);
    let place: number = isInNote ? 0 : 2;
    while (bytes[place]) place += 1 + (bytes[place] ?? 0);
    // A long one goes on behind what was read.
    isInNote = place >= bytes.length;
    at += isInNote ? place : place + 1;
  }
  return Number.POSITIVE_INFINITY;
}

function pixelsInWebp(start: Buffer, kind: string): number {
  if (kind === 'VP8X')
    return (1 + start.readUIntLE(24, 3)) * (1 + start.readUIntLE(27, 3)) * ((start[20] ?? 0) & 2 ? MOVING : 1);
  if (kind === 'VP8 ') return (start.readUInt16LE(26) & 0x3fff) * (start.readUInt16LE(28) & 0x3fff);
  const size = start.readUInt32LE(21);
  return (1 + (size & 0x3fff)) * (1 + ((size >> 14) & 0x3fff));
}

/** AVIF and HEIC: each part has its size, and the whole one, too. Anything may stand in front of what tells them. */
async function pixelsInBoxes(start: Buffer, read: Read): Promise<number> {
  // Browsers look for it among up to 32 kinds.
  const kinds = start.toString('latin1', 8, 144);
  if (!/avi|mif1|hei|hev/.test(kinds)) return 0;
  // One that moves has frames of any size, whatever the whole says.
  if (kinds.includes('avis')) return Number.POSITIVE_INFINITY;
  const told = await boxAt(read, 'meta');
  let most = told.includes('ispe') ? 0 : Number.POSITIVE_INFINITY;
  for (let at = told.indexOf('ispe'); at >= 0 && at + 16 <= told.length; at = told.indexOf('ispe', at + 4))
    most = Math.max(most, told.readUInt32BE(at + 8) * told.readUInt32BE(at + 12));
  return kinds.includes('avif') && most <= MOST_PIXELS ? Math.max(most, await pixelsInParts(told, read)) : most;
}

/** Without its name and length. Empty if there is none, or a longer one than any program writes. */
async function boxAt(read: Read, kind: string): Promise<Buffer> {
  for (let at = 0, boxes = 0; boxes < MOST_NOTES; boxes++) {
    const bytes = await read(at);
    const size = bytes.length < 16 ? 0 : bytes.readUInt32BE(0);
    const length = size === 1 ? Number(bytes.readBigUInt64BE(8)) : size;
    if (bytes.toString('latin1', 4, 8) === kind && length <= AT_ONCE)
      return bytes.subarray(size === 1 ? 16 : 8, length);
    if (length < 8) break;
    at += length;
  }
  return Buffer.alloc(0);
}

/** Of each part: usual ones have four. To look at one may take a look into the file. */
const MOST_UNITS = 16;

/** Browsers unpack what an AVIF really holds, and only then make it as large as it says. */
async function pixelsInParts(told: Buffer, read: Read): Promise<number> {
  const within: Read = async (at) => told.subarray(4 + at);
  const places = await boxAt(within, 'iloc');
  const inside = await boxAt(within, 'idat');
  let at = 4;
  const next = (bytes: number) => {
    at += bytes;
    return bytes ? Number(`0x${places.toString('hex', at - bytes, at) || 0}`) : 0;
  };
  const version = places[0] ?? 0;
  const [sizes, more] = [next(1), next(1)];
  const ofId = version < 2 ? 2 : 4;
  let most = 0;
  let left = next(ofId);
  if (!left || left > MOST_NOTES) return Number.POSITIVE_INFINITY;
  for (; left > 0 && at < places.length; left--) {
    next(ofId);
    const way = version ? next(2) & 15 : 0;
    next(2);
    const base = next(more >> 4);
    // Programs write each in one piece.
    if (next(2) !== 1 || way > 1) return Number.POSITIVE_INFINITY;
    if (version) next(more & 15);
    const start = base + next(sizes >> 4);
    const length = next(sizes & 15) || Number.POSITIVE_INFINITY;
    most = Math.max(most, await pixelsInAv1(way ? async (from) => inside.subarray(from) : read, start, length));
  }
  return most;
}

/** 0 for what is none, such as a camera's notes. */
async function pixelsInAv1(read: Read, start: number, length: number): Promise<number> {
  let most = 0;
  for (let at = 0, units = 0; at < length; units++) {
    const bytes = await read(start + at);
    const [head = 0] = bytes;
    if ((head & 0x82) !== 2) return most;
    if (units === MOST_UNITS) return Number.POSITIVE_INFINITY;
    let place = head & 4 ? 2 : 1;
    let size = 0;
    for (let factor = 1, byte = 128; byte & 128 && factor < 2 ** 56; factor *= 128) {
      byte = bytes[place++] ?? 0;
      size += (byte & 127) * factor;
    }
    if (((head >> 3) & 15) === 1) most = Math.max(most, pixelsOfFrames(bytes.subarray(place)));
    at += place + size;
  }
  return most;
}

function pixelsOfFrames(head: Buffer): number {
  let at = 0;
  const next = (bits: number): number => {
    let value = 0;
    for (const end = at + bits; at < end; at++) value = 2 * value + (((head[at >> 3] ?? 0) >> (7 - (at & 7))) & 1);
    return value;
  };
  next(4);
  if (next(1)) next(5);
  else {
    // Only what moves tells of times.
    if (next(1)) return Number.POSITIVE_INFINITY;
    const hasDelays = next(1);
    for (let left = next(5); left >= 0; left--) {
      next(12);
      if (next(5) > 7) next(1);
      if (hasDelays && next(1)) next(4);
    }
  }
  const [wide, high] = [1 + next(4), 1 + next(4)];
  return (1 + next(wide)) * (1 + next(high));
}
