import type { FileHandle } from 'node:fs/promises';

/** Bytes at the beginning of a track that say where all of it lies. Of those of cameras they are fewer. */
const MOST_OF_TRACK = 64 * 1024;
/** Cameras write a dozen boxes around their tracks, and up to three that tell a way. */
const [MOST_BOXES, MOST_WAYS] = [200, 3];

/** Kinds of tracks that cameras and drones write for programs, with the place of each moment among other things. */
const FOR_PROGRAMS = ['gpmd', 'djmd', 'dbgi', 'camm', 'rtmd', 'mett'];
/** Drones and cameras of cars also say it below the picture, where others have what is spoken. */
const WORDS = ['text', 'tx3g'];
const PLACE_IN_WORDS = /\b(GPS|HOME) ?\([-+\d]|\b[Ll]at(itude)? ?: ?[-+\d]|\b[A-Z]{2}(RMC|GGA),/;
/** Pieces of words that are looked at, and bytes of each. The first ones may be empty. */
const [SOME_PIECES, SOME_BYTES] = [10, 500];

/** Files are looked through one after the other. */
const held = Buffer.alloc(MOST_OF_TRACK);

async function readTrack(file: FileHandle, position: number): Promise<Buffer> {
  const { bytesRead } = await file.read(held, 0, held.length, position);
  return held.subarray(0, bytesRead);
}

/** Where those tracks of a video begin that tell where its camera was at each moment. */
export async function findWays(file: FileHandle): Promise<number[]> {
  const ways: number[] = [];
  for (let at = 0, boxes = 0; boxes < MOST_BOXES && ways.length < MOST_WAYS; boxes++) {
    const { bytesRead } = await file.read(held, 0, 16, at);
    const name = held.toString('latin1', 4, 8);
    const length = held.readUInt32BE(0) === 1 ? Number(held.readBigUInt64BE(8)) : held.readUInt32BE(0);
    if (bytesRead < 16 || length < 8) break;
    if (name === 'trak' && (await isWay(file, await readTrack(file, at)))) ways.push(at);
    // The tracks lie in this one.
    at += name === 'moov' ? 8 : length;
  }
  return ways;
}

async function isWay(file: FileHandle, track: Buffer): Promise<boolean> {
  const kind = tableIn(track, 'stsd').toString('latin1', 12, 16);
  if (!WORDS.includes(kind)) return FOR_PROGRAMS.includes(kind);
  const words = Buffer.alloc(SOME_BYTES);
  let looked = 0;
  for (const [start, end] of piecesOf(track)) {
    const { bytesRead } = await file.read(words, 0, Math.min(end - start, SOME_BYTES), start);
    if (PLACE_IN_WORDS.test(words.toString('latin1', 0, bytesRead))) return true;
    if (++looked === SOME_PIECES) break;
  }
  return false;
}

/** `bytes` are those of the file from `position` on. Answers whether some have changed. */
export async function clearWays(file: FileHandle, ways: number[], bytes: Buffer, position: number): Promise<boolean> {
  let cleared = 0;
  for (const way of ways)
    for (const [start, end] of piecesOf(await readTrack(file, way))) {
      if (end <= position || start >= position + bytes.length) continue;
      const piece = bytes.subarray(Math.max(start - position, 0), Math.max(end - position, 0)).fill(0);
      cleared += piece.length;
      // Only in a file that somebody has made for it they lie over each other.
      if (cleared > bytes.length) return true;
    }
  return cleared > 0;
}

/** Of each piece of a track where it lies in the file. */
function* piecesOf(track: Buffer): Iterable<[start: number, end: number]> {
  const [runs, sizes, far] = [tableIn(track, 'stsc'), tableIn(track, 'stsz'), tableIn(track, 'co64')];
  const [places, width] = far.length ? [far, 8] : [tableIn(track, 'stco'), 4];
  const sizeOfAll = numberAt(sizes, 4);
  const count = (sizes.length - 12) / 4;
  let [run, sample] = [0, 0];
  for (let piece = 0; 8 + (piece + 1) * width <= places.length; piece++) {
    // So many samples lie in each piece, from this one on.
    if (numberAt(runs, 8 + 12 * (run + 1)) === piece + 1) run += 1;
    const samples = numberAt(runs, 12 + 12 * run);
    const start = numberAt(places, 4 + (piece + 1) * width);
    let end = start + sizeOfAll * samples;
    for (const next = sample + samples; !sizeOfAll && sample < Math.min(next, count); sample++)
      end += numberAt(sizes, 12 + 4 * sample);
    yield [start, end];
  }
}

const numberAt = (bytes: Buffer, at: number): number => (at + 4 <= bytes.length ? bytes.readUInt32BE(at) : 0);

const tableIn = (track: Buffer, name: string): Buffer =>
  ['trak', 'mdia', 'minf', 'stbl', name].reduce(contentOf, track);

/** Each box begins with its length and its name. Empty if there is none of this name. */
function contentOf(bytes: Buffer, name: string): Buffer {
  for (let at = 0; at + 8 <= bytes.length; ) {
    const length = bytes.readUInt32BE(at);
    if (bytes.toString('latin1', at + 4, at + 8) === name) return bytes.subarray(at + 8, at + length);
    if (length < 8) break;
    at += length;
  }
  return Buffer.alloc(0);
}
