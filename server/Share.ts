const FREE = 256 * 1024;
const MOST_TOGETHER = 512 * 1024 * 1024;

let together = 0;

/**
 * What this process must keep for one connection: a message that isn't whole yet, or an answer that nobody reads.
 * Anybody may open many connections, so there is a limit to all of it together. Small shares don't count: those who
 * send a lot can't keep the others from being served.
 */
export class Share {
  private counted = 0;

  /** `size`: of all that is kept now, in bytes or letters. False: there is no room for it. */
  hold(size: number): boolean {
    const counted = Math.max(0, size - FREE);
    together += counted - this.counted;
    this.counted = counted;
    return !counted || together <= MOST_TOGETHER;
  }
}
