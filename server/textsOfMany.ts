import { type Compressed, compress, LEAST_LETTERS, MOST_OF_PIECE } from './compressed';

/** What many are sent alike in their lists, with the comma before it. */
export interface TextOfMany {
  text: string;
  number: number;
  /** After it a new bundle begins for everybody, whatever stood before that only some of them have. */
  isLast: boolean;
  bundle?: { numbers: string; compressed: Compressed };
}

let made = 0;
export const textOfMany = (text: string): TextOfMany => ({
  text: `,${text}`,
  number: ++made,
  isLast: Math.random() * MOST_OF_PIECE < text.length,
});

const MOST_LETTERS = 4 * MOST_OF_PIECE;

/** Neighbours in a list: compressed once for all who are sent the same ones. */
export class Bundle {
  length = 0;
  private readonly texts: TextOfMany[] = [];

  add(text: TextOfMany): void {
    this.texts.push(text);
    this.length += text.text.length;
  }

  get isFull(): boolean {
    return !!this.texts.at(-1)?.isLast || this.length >= MOST_LETTERS;
  }

  get isWorthIt(): boolean {
    return this.length >= LEAST_LETTERS;
  }

  toString(): string {
    return this.texts.map(({ text }) => text).join('');
  }

  get compressed(): Compressed {
    const last = this.texts.at(-1) as TextOfMany;
    // Not the texts themselves: former ones would stay in memory.
    const numbers = this.texts.map(({ number }) => number).join();
    if (last.bundle?.numbers !== numbers) last.bundle = { numbers, compressed: compress(`${this}`) };
    return last.bundle.compressed;
  }
}

/** The same text, with neighbours in bundles where that is worth it. */
export function* inBundles(pieces: Iterable<string | TextOfMany>): Iterable<string | Bundle> {
  let bundle = new Bundle();
  const finished = () => {
    const full = bundle;
    bundle = new Bundle();
    return full.isWorthIt ? full : `${full}`;
  };
  for (const piece of pieces) {
    if (typeof piece === 'string') {
      if (bundle.length) yield finished();
      yield piece;
    } else {
      bundle.add(piece);
      if (bundle.isFull) yield finished();
    }
  }
  if (bundle.length) yield finished();
}
