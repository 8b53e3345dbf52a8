/*
 * Builds pictures and videos byte by byte, lets `hidePlace` work on them on disk, and compares the
 * whole file with the one that should come out. Each case is a builder that is called twice, once
 * for the file with its place and once for the expected result, so a byte too many or too few that
 * was changed fails it, and so does another length. The last test looks at the order in which
 * waiting files get their turns.
 */
import { open, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { hidePlace } from './hidePlace';

/** As cameras have it: how the picture is turned, and a table with a latitude of 52, 31 and 12. */
function cameraTable(isLittle: boolean): Buffer {
  const bytes = Buffer.alloc(110);
  const put = (at: number, size: 2 | 4, value: number) =>
    isLittle ? bytes.writeUIntLE(value, at, size) : bytes.writeUIntBE(value, at, size);
  const entry = (at: number, [tag, type, count, value]: [number, number, number, number]) => {
    put(at, 2, tag);
    put(at + 2, 2, type);
    put(at + 4, 4, count);
    // A value of type 3 has two bytes and stands in the first two of the four, which makes a
    // difference where the high byte comes first.
    put(at + 8, type === 3 ? 2 : 4, value);
  };
  bytes.write(isLittle ? 'II*\0' : 'MM\0*', 'latin1');
  put(4, 4, 8);
  put(8, 2, 2);
  entry(10, [0x0112, 3, 1, 6]);
  // The second entry leads to the table at 40. Its one entry, of type 5 with 8 bytes for each
  // value, says that three fractions stand at 60: 52/1, 31/1 and 12/1, 24 bytes in all.
  entry(22, [0x8825, 4, 1, 40]);
  put(40, 2, 1);
  entry(42, [2, 5, 3, 60]);
  for (const [i, number] of [52, 1, 31, 1, 12, 1].entries()) put(60 + i * 4, 4, number);
  return bytes;
}

/** The link leads into the picture. */
function moved(table: Buffer): Buffer {
  // 30 is where the entry at 22 keeps its value. At 500 lies the text of `long`, whose letters are
  // no types that `SIZES` knows, so `clearTable` has to leave everything as it was.
  table.writeUInt32LE(500, 30);
  return table;
}

/**
 * The entry that leads to the place stays, as it stands before 40. From there on the table holds
 * nothing but the place and zeros.
 */
const hidden = (table: Buffer) => Buffer.concat([table.subarray(0, 40), Buffer.alloc(table.length - 40)]);
const text = (words: string) => Buffer.from(words, 'latin1');
const PNG = '\x89PNG\r\n\x1a\n';
/**
 * Put in front, it moves a place to about 1,000,000. The first window clears only what begins
 * before 983,040, so the second, which starts at 917,504, has to find it.
 */
const long = Buffer.alloc(1_000_000, 'picture');

function sealed(name: string, content: Buffer | string): Buffer {
  const part = Buffer.concat([text(name), typeof content === 'string' ? text(content) : content]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  // The length leaves out the name, while the sum covers name and content.
  length.writeUInt32BE(part.length - name.length);
  sum.writeUInt32BE(crc32(part));
  return Buffer.concat([length, part, sum]);
}

/** As programs write it that cut a phone's video: a box with its length, of somebody's home at 13.4 and 52.5. */
const box = (isHidden: boolean) =>
  text(
    `\0\0\0\x27loci\0\0\0\0\x55\xc4${isHidden ? '\0'.repeat(25) : 'Home\0\0\0\x0d\x66\x66\0\x34\x80\0\0\0\0\0earth\0\0'}`,
  );

// Zeros stand for as many digits, since nothing may move. Packed notes of 28 bytes become a `noTe`
// of 28 zeros, while those of type iptc stay, as `PACKED` doesn't name them. What looks like a
// place inside `IDAT` stays too: it is no note.
test.each<[string, string, (isHidden: boolean) => (Buffer | string)[]]>([
  ['a JPEG', '\xff\xd8\xff\xe1', (is) => ['..Exif\0\0', is ? hidden(cameraTable(true)) : cameraTable(true), long]],
  [
    'a JPEG of another maker',
    '\xff\xd8\xff\xe1',
    (is) => ['Exif\0\0', is ? hidden(cameraTable(false)) : cameraTable(false)],
  ],
  ['a WebP', 'RIFF1234WEBP', (is) => [long, 'EXIF\x6e\0\0\0', is ? hidden(cameraTable(true)) : cameraTable(true)]],
  ['an HEIC', '1234ftypheic', (is) => [long, long, 'Exif\0\0', is ? hidden(cameraTable(false)) : cameraTable(false)]],
  ['words beside a picture', '\xff\xd8\xff', (is) => [`exif:GPSLatitude="${is ? '00,00.0' : '52,31.2'}N" Year="2026"`]],
  ['a drone’s JPEG', '\xff\xd8\xff', (is) => [`drone:GpsLongtitude="+${is ? '00.0000' : '13.4050'}" Yaw="+13.4"`]],
  ['an MP4', '1234ftypmp42', (is) => [long, `\xa9xyz\0\x12\x15\xc7${is ? '+00.0000+000.0000' : '+52.5200+013.4050'}/`]],
  [
    'a MOV',
    '1234wide',
    (is) => [`location.ISO6709 data ${is ? '+00.0000+000.0000+000.0' : '+52.5200+013.4050+034.1'}/`],
  ],
  [
    'an MP4 that a program has given its place anew',
    '1234ftypmp42',
    (is) => [`\xa9xyz\0\0\0\x28data\0\0\0\x01\0\0\0\0${is ? '+00.0000+000.0000' : '+52.5200+013.4050'}/`],
  ],
  ['an MP4 that was cut', '1234ftypmp42', (is) => [long, box(is), 'loci in a picture']],
  ['a WebM', '\x1aE\xdf\xa3', (is) => [long, `LOCATION D\x87\x93${is ? '+00.0000+000.0000' : '+52.5200+013.4050'}/`]],
  ['a TIFF', '', (is) => [is ? hidden(cameraTable(true)) : cameraTable(true), long]],
  ['a PNG', PNG, (is) => [sealed('eXIf', is ? hidden(cameraTable(true)) : cameraTable(true)), sealed('IDAT', long)]],
  [
    'a PNG that was made of a photo',
    PNG,
    (is) => [
      ...Array.from({ length: 20 }, () => sealed('iTXt', 'Model\0\0\0\0\0Phone 17')),
      sealed('tEXt', `exif:GPSLatitude\0${is ? '00/0, 00/0, 00/0' : '52/1, 31/1, 12/1'}`),
      is ? sealed('noTe', Buffer.alloc(28)) : sealed('zTXt', 'Raw profile type xmp\0\0packed'),
      sealed('zTXt', 'Raw profile type iptc\0\0packed'),
      sealed('IDAT', 'exif:GPSLatitude\x0052'),
    ],
  ],
  [
    'a PNG with long notes on an edge between two looks',
    PNG,
    (is) => [
      sealed('IDAT', long.subarray(0, 900_000)),
      sealed('iTXt', `XML\0\0\0\0\0 exif:GPSLatitude="${is ? '00,00.0' : '52,31.2'}N" ${'history '.repeat(50_000)}`),
      sealed('IDAT', long),
    ],
  ],
  ['a picture whose notes were moved', '\xff\xd8\xff\xe1', () => ['Exif\0\0', moved(cameraTable(true)), long]],
  // Of anything else nobody knows what it means.
  ['a text', 'GPS', () => ['Latitude="52,31.2N"']],
])('%s doesn’t tell where it was taken, and is as it was but for that', async (_, start, parts) => {
  const of = (isHidden: boolean) =>
    Buffer.concat([start, ...parts(isHidden)].map((part) => (typeof part === 'string' ? text(part) : part)));
  const path = join(temporaryFolder(), 'picture');
  await writeFile(path, of(false));
  const file = await open(path, 'r+');
  await hidePlace(file);
  await file.close();
  expect((await readFile(path)).equals(of(true))).toBe(true);
});

test('nobody’s picture waits for all that somebody in another network has ended at once', async () => {
  const file = await open(join(temporaryFolder(), 'photo'), 'w+');
  // Without these first bytes of a JPEG, `hidePlace` would return before it ever stood in line.
  await file.write(Buffer.from('\xff\xd8\xff picture', 'latin1'));
  let ended = 0;
  // Each call takes two turns, one for `findWays` and one for its only window. Those of ben must
  // come in between, not after hundreds of ann's.
  const many = Array.from({ length: 300 }, () => hidePlace(file, 'ann@one').then(() => ended++));
  await many[0];
  const before = ended;
  await hidePlace(file, 'ben@other');
  expect(ended - before).toBeLessThan(10);
  // They all read from this one handle, so it has to stay open until the last has ended.
  await Promise.all(many);
  await file.close();
});
