import { noteCache } from './memory';
import { digestOf } from './tokens';

/** Letters. Longer names are known by their digests: anybody may ask for thousands of the longest places, where next to nothing is. */
const LONG = 200;
/** What can't be found anew stays however full the memory is, also a hundred thousand names that somebody has made up. */
const LONG_TO_STAY = 60;

interface Held<T> {
  value: T;
  size: number;
}

/** What was asked for last, up to a limit: what nobody has asked for since then goes. */
export class Recent<T> {
  private young = new Map<string, Held<T>>();
  /** Filled before the young ones. Whatever is asked for becomes young again; the rest goes all at once. */
  private old = new Map<string, Held<T>>();
  private youngSize = 0;
  private readonly long: number;

  constructor(
    private readonly most: number,
    private readonly sizeOf: (value: T) => number,
    { isFoundAnew = true } = {},
  ) {
    this.long = isFoundAnew ? LONG : LONG_TO_STAY;
    if (isFoundAnew) noteCache(this);
  }

  private keyOf(name: string): string {
    return name.length > this.long ? digestOf(name) : name;
  }

  get(name: string): T | undefined {
    const key = this.keyOf(name);
    const young = this.young.get(key);
    if (young) return young.value;
    const old = this.old.get(key);
    if (old) this.set(key, old.value);
    return old?.value;
  }

  set(name: string, value: T): void {
    const key = this.keyOf(name);
    this.delete(key);
    const size = this.sizeOf(value);
    if (this.youngSize + size > this.most / 2) this.forgetOld();
    this.young.set(key, { value, size });
    this.youngSize += size;
  }

  forget(): void {
    this.forgetOld();
    this.forgetOld();
  }

  private forgetOld(): void {
    this.old = this.young;
    this.young = new Map();
    this.youngSize = 0;
  }

  delete(name: string): void {
    const key = this.keyOf(name);
    this.youngSize -= this.young.get(key)?.size ?? 0;
    this.young.delete(key);
    this.old.delete(key);
  }
}
