/** Bytes. */
const MOST_OF_BLOCK = 64 * 1024;

/**
 * What arrives piece by piece, kept in few blocks. Bad lines bring tiny pieces, and anybody may send letter by letter: each
 * would take hundreds of bytes of memory beside its own.
 */
export class Pieces {
  private readonly blocks: Buffer[] = [];
  /** Bytes of the last block. */
  private free = 0;
  private size = 0;

  add(piece: Buffer): void {
    for (let at = 0; at < piece.length; ) {
      if (!this.free) {
        this.free = Math.max(piece.length - at, Math.min(this.size, MOST_OF_BLOCK));
        this.blocks.push(Buffer.allocUnsafe(this.free));
      }
      const block = this.blocks.at(-1) as Buffer;
      const copied = piece.copy(block, block.length - this.free, at);
      at += copied;
      this.free -= copied;
      this.size += copied;
    }
  }

  joined(): Buffer {
    return Buffer.concat(this.blocks, this.size);
  }
}
