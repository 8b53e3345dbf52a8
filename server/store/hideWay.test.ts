/*
 * Builds small videos box by box, lets hidePlace change one of them on disk, and compares the
 * outcome with the same video built anew, in which the pieces of the telling track are zeros. Both
 * come from videoOf, so lengths, places and tables are equal in the two, and a single other byte
 * that has changed fails the test.
 */
import { open, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/temporaryFolder';
import { hidePlace } from './hidePlace';

const number = (value: number): Buffer => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
};
const numbers = (...values: number[]) => Buffer.concat(values.map(number));

/**
 * The length counts its own four bytes and the name too: box('ftyp', 'mp42') is 12 bytes long and
 * says 12.
 */
function box(name: string, ...content: (Buffer | string)[]): Buffer {
  const bytes = Buffer.concat([name, ...content].map((part) => (typeof part === 'string' ? Buffer.from(part) : part)));
  return Buffer.concat([number(4 + bytes.length), bytes]);
}

interface Track {
  kind: string;
  /** In each piece lie some samples one behind the other, and between the pieces those of other tracks. */
  pieces: string[][];
  tellsWay?: true;
  hasFarPlaces?: true;
}

/** As cameras write it: first all that was taken, and then where each track lies in it. */
function videoOf(tracks: Track[], isHidden: boolean): Buffer {
  const start = box('ftyp', 'mp42');
  // Where the first piece lies: behind the 12 bytes of the first box and the 16 of the header that
  // is put before the data below.
  let end = start.length + 16;
  const data: Buffer[] = [];
  const places = new Map<Track, number[]>(tracks.map((track) => [track, []]));
  for (const at of [0, 1, 2])
    for (const track of tracks) {
      const piece = Buffer.from((track.pieces[at] ?? []).join(''));
      places.get(track)?.push(end);
      end += piece.length;
      // As many zeros as there were bytes, so that nothing behind them moves.
      data.push(isHidden && track.tellsWay ? Buffer.alloc(piece.length) : piece);
    }
  const boxOf = (track: Track) => {
    const { kind, pieces, hasFarPlaces } = track;
    const sizes = pieces.flat().map(({ length }) => length);
    const [first = 0, ...others] = pieces.map(({ length }) => length);
    // A run says from which piece on how many samples lie in each. Pieces of 2, 1 and 1 samples
    // give [1, 2, 1] and [2, 1, 1]; with 1, 1 and 1 the first run is enough.
    const runs = [[1, first, 1], ...(others[0] === first ? [] : [[2, others[0] ?? 0, 1]])];
    // Samples of one length are written as this length and their count, without a list.
    const isEven = new Set(sizes).size === 1;
    const at = places.get(track) ?? [];
    const tables = [
      box('stsd', numbers(0, 1), box(kind, numbers(0, 1))),
      box('stsc', numbers(0, runs.length, ...runs.flat())),
      box('stsz', isEven ? numbers(0, sizes[0] ?? 0, sizes.length) : numbers(0, 0, sizes.length, ...sizes)),
      hasFarPlaces
        ? box('co64', numbers(0, at.length, ...at.flatMap((place) => [0, place])))
        : box('stco', numbers(0, at.length, ...at)),
    ];
    return box('trak', box('tkhd', 'about it'), box('mdia', box('minf', box('stbl', ...tables))));
  };
  // A length of 1 says that the real one follows the name in eight bytes, here as two numbers of
  // four.
  return Buffer.concat([
    start,
    Buffer.concat([number(1), Buffer.from('mdat'), numbers(0, end - start.length)]),
    ...data,
    box('moov', box('mvhd', 'about all'), ...tracks.map(boxOf)),
  ]);
}

const picture = 'picture '.repeat(80_000);
/**
 * These have to stay as they are, though their words speak of a home, of GPS and of an address.
 */
const others: Track[] = [
  { kind: 'avc1', pieces: [[picture, picture], [picture], [picture]] },
  { kind: 'text', pieces: [['At home (she laughs).'], ['Turn the GPS on.'], ['At 52 Main Street.']] },
];

test.each<[string, Track]>([
  ['a sports camera', { kind: 'gpmd', pieces: [['52.52 13.40', '52.53'], ['52.54 13.4'], ['52.55']] }],
  ['a drone', { kind: 'djmd', pieces: [['52.52'], ['52.53'], ['52.54']], hasFarPlaces: true }],
  [
    'an older drone',
    { kind: 'tx3g', pieces: [['\0\0'], ['ISO 100, GPS (13.40, 52.52, 15)'], ['GPS (13.41, 52.5, 9)']] },
  ],
  ['the camera of a car', { kind: 'text', pieces: [['$GPRMC,08,A,5231.4,N'], ['$GPRMC,09,V'], ['$GPRMC,10,V']] }],
])('the video of %s doesn’t tell where it was at each moment, and is as it was but for that', async (_, way) => {
  const tracks = [...others, { ...way, tellsWay: true as const }];
  const path = join(temporaryFolder(), 'video');
  await writeFile(path, videoOf(tracks, false));
  const file = await open(path, 'r+');
  await hidePlace(file);
  await file.close();
  expect((await readFile(path)).equals(videoOf(tracks, true))).toBe(true);
});
