import type { ServerResponse } from 'node:http';
import { type Compressed, compress, LEAST_LETTERS, MOST_OF_PIECE, sumOfBoth } from './compressed';
import type { Sliced } from './store/slices';
import { inBundles, type TextOfMany } from './textsOfMany';

/** More at once would keep others waiting. */
const MOST_LETTERS = 4_000_000;
const TAKES_GZIP = /\bgzip\b(?!\s*;\s*q=0[.0]*\s*(,|$))/i;
const GZIP_BEGIN = Buffer.from([0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 0xff]);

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
    // As bytes, which lie beside the engine's own memory: that would be full of what nobody reads.
    this.response.write(this.begin(text.length) ? this.count(compress(text)) : Buffer.from(text));
  }

  end(text: string): void {
    if (!this.begin(text.length)) {
      this.response.end(text);
      return;
    }
    const last = this.count(compress(text, { isLast: true }));
    const check = Buffer.alloc(8);
    check.writeUInt32LE(this.sum);
    check.writeUInt32LE(this.size, 4);
    this.response.end(Buffer.concat([last, check]));
  }

  /** All pieces of a long answer. Others are served in between. */
  *endWith(pieces: Iterable<string | TextOfMany>): Sliced<void> {
    let text = '';
    for (const piece of inBundles(pieces)) {
      if (typeof piece !== 'string' && this.begin(text.length + piece.length)) {
        if (text) this.write(text);
        this.response.write(this.count(piece.compressed));
      } else {
        // Joined to others, a long one would be copied into new memory first. What is sent at the beginning tells how long the answer is.
        if (piece.length >= MOST_OF_PIECE && text && this.response.headersSent) {
          this.write(text);
          text = '';
        }
        text += piece;
        if (text.length < MOST_OF_PIECE) continue;
        this.write(text);
      }
      text = '';
      yield;
      if (this.isUnwanted) return;
    }
    this.end(text);
  }

  /** Gives whether it goes out compressed, which the length of its first piece decides. */
  private begin(letters: number): boolean {
    const { response } = this;
    if (response.headersSent) return this.isCompressed;
    const isWorthIt = letters >= LEAST_LETTERS && letters <= MOST_LETTERS;
    this.isCompressed = isWorthIt && TAKES_GZIP.test(`${response.req.headers['accept-encoding']}`);
    if (isWorthIt) response.appendHeader('vary', 'Accept-Encoding');
    const encoding = this.isCompressed && { 'content-encoding': 'gzip' };
    response.writeHead(this.status, { 'content-type': 'application/json; charset=utf-8', ...encoding });
    if (this.isCompressed) response.write(GZIP_BEGIN);
    return this.isCompressed;
  }

  private count(part: Compressed): Buffer {
    this.sum = sumOfBoth(this.sum, part);
    this.size += part.size;
    return part.bytes;
  }
}
