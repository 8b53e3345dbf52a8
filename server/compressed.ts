import { constants, crc32, deflateRawSync } from 'node:zlib';

/** A part of what gzip makes: such may follow each other in any order. */
export interface Compressed {
  bytes: Buffer;
  /** CRC-32 and number of the bytes that were compressed. */
  sum: number;
  size: number;
}

/** Records are much alike: the quickest way already leaves a tenth of them. */
const QUICK = { level: constants.Z_BEST_SPEED };

/** Less arrives as soon without it. */
export const LEAST_LETTERS = 16_000;
export const MOST_OF_PIECE = 64 * 1024;

/** To write there takes a tenth of the time that new memory does, which a long answer would need for each of its pieces. */
const passing = Buffer.allocUnsafeSlow(16 * MOST_OF_PIECE);
/** Only until the next one is asked for. */
const bytesOf = (text: string): Buffer =>
  3 * text.length <= passing.length ? passing.subarray(0, passing.write(text)) : Buffer.from(text);

export function compress(text: string, { isLast = false } = {}): Compressed {
  const bytes = bytesOf(text);
  const finishFlush = isLast ? constants.Z_FINISH : constants.Z_SYNC_FLUSH;
  return {
    // A copy: what it gives keeps 16 kB in the memory, also where a long text that repeats itself leaves a few bytes.
    bytes: Buffer.from(deflateRawSync(bytes, { ...QUICK, finishFlush })),
    sum: crc32(bytes),
    size: bytes.length,
  };
}

/**
 * CRC-32 takes bytes for a polynomial whose factors are 0 or 1, the highest power in the lowest bit, and keeps what is left of it
 * when it is divided by this one.
 */
const DIVISOR = 0xedb88320;
const [ONE, X] = [0x80000000, 0x40000000];

function product(a: number, b: number): number {
  let sum = 0;
  let shifted = b;
  for (let power = ONE; power; power >>>= 1) {
    if (a & power) sum ^= shifted;
    shifted = shifted & 1 ? (shifted >>> 1) ^ DIVISOR : shifted >>> 1;
  }
  return sum;
}

/** The sum of two parts, one behind the other, without a look at their bytes: the first one is moved by as many as the second has. */
export function sumOfBoth(first: number, { sum, size }: Pick<Compressed, 'sum' | 'size'>): number {
  let moved = first;
  let power = X;
  for (let bits = 8 * size; bits; bits = Math.floor(bits / 2)) {
    if (bits % 2) moved = product(moved, power);
    power = product(power, power);
  }
  return (moved ^ sum) >>> 0;
}
