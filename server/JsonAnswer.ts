import type { ServerResponse } from 'node:http';
import { constants, crc32, deflateRawSync } from 'node:zlib';
import type { Sliced } from './store/slices';

/** Less arrives as soon without it. */
const LEAST_LETTERS = 16_000;
/** More at once would keep others waiting. */
const MOST_LETTERS = 4_000_000;
const MOST_OF_PIECE = 64 * 1024;
const TAKES_GZIP = /\bgzip\b(?!\s*;\s*q=0[.0]*\s*(,|$))/i;
/** Records are much alike: the quickest way already leaves a tenth of them. */
const QUICK = { level: constants.Z_BEST_SPEED };
const GZIP_BEGIN = Buffer.from([0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 0xff]);

/** To write there takes a tenth of the time that new memory does, which a long answer would need for each of its pieces. */
const passing = Buffer.allocUnsafeSlow(16 * MOST_OF_PIECE);
/** Only until the next one is asked for. */
const bytesOf = (text: string): Buffer =>
  3 * text.length <= passing.length ? passing.subarray(0, passing.write(text)) : Buffer.from(text);

/**
 * Sends an answer in JSON, whole or piece by piece; a long one compressed, for those who take it so. Not by a stream,
 * which would keep what a client doesn't read where `keepWithinRoom` can't count it.
 */
export class JsonAnswer {
  private isCompressed = false;
  private sum = 0;
  private size = 0;

  constructor(
    private readonly response: ServerResponse,
    private readonly status: number,
  ) {}

  /** Whoever asked has hung up. */
  get isUnwanted(): boolean {
    return this.response.destroyed;
  }

  write(text: string): void {
    this.begin(text);
    // As bytes, which lie beside the engine's own memory: that would be full of what nobody reads.
    this.response.write(this.isCompressed ? this.compress(text, constants.Z_SYNC_FLUSH) : Buffer.from(text));
  }

  end(text: string): void {
    this.begin(text);
    if (!this.isCompressed) {
      this.response.end(text);
      return;
    }
    const last = this.compress(text, constants.Z_FINISH);
    const check = Buffer.alloc(8);
    check.writeUInt32LE(this.sum);
    check.writeUInt32LE(this.size, 4);
    this.response.end(Buffer.concat([last, check]));
  }

  /** All pieces of a long answer. Others are served in between. */
  *endWith(pieces: Iterable<string>): Sliced<void> {
    let text = '';
    for (const piece of pieces) {
      // Joined to others, a long one would be copied into new memory first. What is sent at the beginning tells how long the answer is.
      if (piece.length >= MOST_OF_PIECE && text && this.response.headersSent) {
        this.write(text);
        text = '';
      }
      text += piece;
      if (text.length < MOST_OF_PIECE) continue;
      this.write(text);
      text = '';
      yield;
      if (this.isUnwanted) return;
    }
    this.end(text);
  }

  private begin(first: string): void {
    const { response } = this;
    if (response.headersSent) return;
    const isWorthIt = first.length >= LEAST_LETTERS && first.length <= MOST_LETTERS;
    this.isCompressed = isWorthIt && TAKES_GZIP.test(`${response.req.headers['accept-encoding']}`);
    if (isWorthIt) response.appendHeader('vary', 'Accept-Encoding');
    const encoding = this.isCompressed && { 'content-encoding': 'gzip' };
    response.writeHead(this.status, { 'content-type': 'application/json; charset=utf-8', ...encoding });
    if (this.isCompressed) response.write(GZIP_BEGIN);
  }

  private compress(text: string, finishFlush: number): Buffer {
    const bytes = bytesOf(text);
    this.sum = crc32(bytes, this.sum);
    this.size += bytes.length;
    // A copy: what it gives keeps 16 kB in the memory, also where a long text that repeats itself leaves a few bytes.
    return Buffer.from(deflateRawSync(bytes, { ...QUICK, finishFlush }));
  }
}
