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

  constructor(
    private readonly most: number,
    private readonly sizeOf: (value: T) => number,
  ) {}

  get(key: string): T | undefined {
    const young = this.young.get(key);
    if (young) return young.value;
    const old = this.old.get(key);
    if (old) this.set(key, old.value);
    return old?.value;
  }

  set(key: string, value: T): void {
    this.delete(key);
    const size = this.sizeOf(value);
    if (this.youngSize + size > this.most / 2) {
      this.old = this.young;
      this.young = new Map();
      this.youngSize = 0;
    }
    this.young.set(key, { value, size });
    this.youngSize += size;
  }

  delete(key: string): void {
    this.youngSize -= this.young.get(key)?.size ?? 0;
    this.young.delete(key);
    this.old.delete(key);
  }
}
