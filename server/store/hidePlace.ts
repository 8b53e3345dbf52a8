import type { FileHandle } from 'node:fs/promises';
import { crc32 } from 'node:zlib';
import { FairLine, NOBODYS } from './FairLine';
import { clearWays, findWays } from './hideWay';
import { letOthersCome, SLICE } from './slices';

const WINDOW = 1024 * 1024;
/**
 * Half of it is more than what a camera writes beside a picture. Of what lies nearer to the edge of a window only the next one, or
 * the one before, has all.
 */
const OVERLAP = 128 * 1024;
/** Of each kind in a window; cameras write one or two. Nobody makes a file over which all others wait. */
const MOST_FOUND = 10;

/**
 * Cameras write into pictures and videos where they were taken. Browsers send files as they are, and whoever sees a
 * person's picture could read in it where they live. All else in them stays, and so does their length.
 */
export async function hidePlace(file: FileHandle, asker = NOBODYS): Promise<void> {
  const start = (await file.read(Buffer.alloc(12), 0, 12, 0)).buffer.toString('latin1');
  if (start.startsWith('\x89PNG'))
    for (let position = 8; position; ) position = await inTurn(() => clearParts(file, position), asker);
  if (!isFromCamera(start)) return;
  const ways = await inTurn(() => findWays(file), asker);
  for (let position = 0, isOver = false; !isOver; position += WINDOW - OVERLAP)
    isOver = await inTurn(() => clearWindow(file, position, ways), asker);
}

const held = Buffer.alloc(WINDOW);
const waiting = new FairLine<() => void>();
let isHeld = false;

/**
 * One window after the other, or thousands would be in memory; and nobody's picture waits for whole videos of others, or for
 * all of a thousand pictures that somebody ends at once.
 */
async function inTurn<T>(work: () => Promise<T>, asker: string): Promise<T> {
  if (isHeld) await new Promise<void>((goOn) => waiting.add(asker, goOn));
  isHeld = true;
  try {
    return await work();
  } finally {
    const next = waiting.next();
    if (next) next();
    else isHeld = false;
  }
}

/** Answers whether it was the last one. */
async function clearWindow(file: FileHandle, position: number, ways: number[]): Promise<boolean> {
  const { bytesRead } = await file.read(held, 0, WINDOW, position);
  const bytes = held.subarray(0, bytesRead);
  const isLast = bytesRead < WINDOW;
  const isInside = (at: number) => (!position || at >= OVERLAP / 2) && (isLast || at < WINDOW - OVERLAP / 2);
  const isOnWay = await clearWays(file, ways, bytes, position);
  if (clearPlaces(bytes, isInside) || isOnWay) await file.write(bytes, 0, bytesRead, position);
  return isLast;
}

/** JPEG, WebP, HEIC, MP4 and MOV, TIFF, WebM. */
const isFromCamera = (start: string): boolean =>
  /^(\xff\xd8\xff|RIFF.{4}WEBP|.{4}(ftyp|moov|mdat|wide)|II\*\0|MM\0\*|.E\xdf\xa3)/s.test(start);

/** Parts of a PNG that may tell a place. */
const NOTES = ['eXIf', 'iTXt', 'tEXt', 'zTXt'];
/** In a window. Programs that make a PNG of a photo write dozens, one for each of its notes, */
const MOST_NOTES = 1000;
/** and pack all of them once more. */
const PACKED = /^zTXtRaw profile type (exif|xmp|APP1)\0/;

/**
 * Behind each part of a PNG stands its sum, and many programs read no picture where one is wrong. Notes that are longer than a
 * window stay as they are. Answers where the next look begins, or 0.
 */
async function clearParts(file: FileHandle, position: number): Promise<number> {
  const { bytesRead } = await file.read(held, 0, WINDOW, position);
  let [at, notes, isChanged] = [0, 0, false];
  let turnEnd = performance.now() + SLICE;
  while (at + 12 <= bytesRead) {
    const end = at + 8 + held.readUInt32BE(at);
    const isWhole = end + 4 <= bytesRead;
    if (NOTES.includes(held.toString('latin1', at + 4, at + 8)) && ++notes <= MOST_NOTES) {
      // The next look begins with it.
      if (!isWhole && at) break;
      if (isWhole) isChanged = clearNote(held.subarray(at + 4, end), held.subarray(end)) || isChanged;
      // Each may be full of what begins like a place, and somebody sends a hundred thousand of them in one picture.
      if (performance.now() > turnEnd) {
        await letOthersCome();
        turnEnd = performance.now() + SLICE;
      }
    }
    at = end + 4;
  }
  if (isChanged) await file.write(held, 0, bytesRead, position);
  return at && position + at;
}

function clearNote(note: Buffer, behind: Buffer): boolean {
  // Pages show nothing of it, and pass over a part of this name.
  if (PACKED.test(note.toString('latin1', 0, 30))) note.fill(0).write('noTe');
  else clearPlaces(note);
  const sum = crc32(note);
  // Earlier versions have left wrong ones.
  const isChanged = behind.readUInt32BE() !== sum;
  behind.writeUInt32BE(sum);
  return isChanged;
}

const COORDINATES = /[+-]\d{1,3}\.\d{1,9}[+-]\d{1,3}\.\d{1,9}([+-][\d.]{1,12})?/g;

/** "52,31.2", "52/1, 31/1, 12/1" or "+52.52". */
const DEGREES = /(?<=^(\s*=\s*["']|>|\0)[+-]?)[\d.,/ ]+/;
const NAMES_OF_DEGREES = [
  ...['GPSLatitude', 'GPSLongitude'],
  // Of drones.
  ...['GpsLatitude', 'GpsLongitude', 'GpsLongtitude', 'dji:Latitude', 'dji:Longitude'],
];

/** Where a place stands as a text, and how far behind that name. */
const TEXTS: [name: string, reach: number, numbers: RegExp][] = [
  ...NAMES_OF_DEGREES.map((name): [string, number, RegExp] => [name, 80, DEGREES]),
  ['\xa9xyz', 80, /(?<=^.{4}(data.{8})?)[+-][\d.+-]+/s],
  ['location', 8192, COORDINATES],
  ['LOCATION', 80, COORDINATES],
];

function clearPlaces(bytes: Buffer, isInside: (at: number) => boolean = () => true): boolean {
  const insideOf = (name: string) => positionsOf(bytes, name).filter(isInside);
  const tables = ['II*\0', 'MM\0*'].flatMap((name) => insideOf(name).map((at) => clearTable(bytes.subarray(at))));
  const texts = TEXTS.flatMap(([name, reach, numbers]) =>
    insideOf(name).map((at) => clearNumbers(bytes.subarray(at + name.length).subarray(0, reach), numbers)),
  );
  const boxes = insideOf('loci').map((at) => clearBox(bytes, at));
  return [...tables, ...texts, ...boxes].includes(true);
}

function positionsOf(bytes: Buffer, name: string): number[] {
  const found: number[] = [];
  const wanted = Buffer.from(name, 'latin1');
  for (let at = bytes.indexOf(wanted); at >= 0 && found.length < MOST_FOUND; at = bytes.indexOf(wanted, at + 1))
    found.push(at);
  return found;
}

function clearNumbers(bytes: Buffer, numbers: RegExp): boolean {
  const text = bytes.toString('latin1');
  const cleared = text.replace(numbers, (found) => found.replace(/\d/g, '0'));
  bytes.write(cleared, 'latin1');
  return cleared !== text;
}

/** Bytes of a box until the name of the place, and of all of it: anything longer is none. */
const [BEFORE_PLACE, MOST_OF_BOX] = [14, 1000];

/** So programs keep the place that cut a phone's video, or make an MP4 of it: by numbers, in a box that begins with its length. */
function clearBox(bytes: Buffer, at: number): boolean {
  const start = at - 4;
  const end = start < 0 ? 0 : start + bytes.readUInt32BE(start);
  if (end < start + BEFORE_PLACE || end > Math.min(start + MOST_OF_BOX, bytes.length)) return false;
  const place = bytes.subarray(start + BEFORE_PLACE, end);
  const isBox = bytes.readUInt32BE(at + 4) === 0;
  if (!isBox || place.every((byte) => !byte)) return false;
  place.fill(0);
  return true;
}

/** The entry of a camera's table that leads to another one, which says where it stood. */
const TO_PLACE = 0x8825;
/** What the first one there can be called. */
const LAST_OF_PLACE = 31;
const ENTRY = 12;
const MOST_ENTRIES = 200;
/** Bytes of a value, by its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8];

function clearTable(table: Buffer): boolean {
  const isLittle = table[0] === 0x49;
  const read = (at: number, size: 2 | 4): number => {
    if (at + size > table.length) return 0;
    return isLittle ? table.readUIntLE(at, size) : table.readUIntBE(at, size);
  };
  const entriesAt = (at: number) =>
    Array.from({ length: Math.min(read(at, 2), MOST_ENTRIES) }, (_, i) => at + 2 + i * ENTRY);

  const link = entriesAt(read(4, 4)).find((entry) => read(entry, 2) === TO_PLACE);
  const place = link === undefined ? 0 : read(link + 8, 4);
  const entries = place ? entriesAt(place) : [];
  // Some programs move a camera's notes and leave the link as it was: now it may lead into the picture itself.
  const isTable = entries.every((entry) => SIZES[read(entry + 2, 2)]);
  if (!isTable || read(place + 2, 2) > LAST_OF_PLACE) return false;
  for (const entry of entries) {
    const size = (SIZES[read(entry + 2, 2)] ?? 0) * read(entry + 4, 4);
    const value = read(entry + 8, 4);
    if (size > 4 && size < OVERLAP) table.fill(0, value, Math.min(value + size, table.length));
  }
  if (entries.length) table.fill(0, place, Math.min(place + 2 + entries.length * ENTRY, table.length));
  return entries.length > 0;
}
