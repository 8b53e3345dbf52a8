/** Effects that wait. The longest names take a kilobyte each, three times as much as others. */
const MOST = 60_000;

/**
 * What has been queued and not yet acted on, which is all in memory, and after each start again. From some hundred new accounts
 * anybody queues more within a minute than is done in an hour. So each network leaves others twice what it has.
 */
export class WaitingEffects {
  /** From where each was asked for. What it sets off counts as theirs: who tells hundreds by a few words has them all stored. */
  private readonly networks = new Map<string, string>();
  private readonly counts = new Map<string, number>();

  has(path: string): boolean {
    return this.networks.has(path);
  }

  networkOf(path: string): string | undefined {
    return this.networks.get(path);
  }

  hasRoom(network: string): boolean {
    return 2 * this.countOf(network) < MOST - this.networks.size;
  }

  add(path: string, network: string): void {
    this.remove(path);
    this.networks.set(path, network);
    this.counts.set(network, this.countOf(network) + 1);
  }

  remove(path: string): void {
    const network = this.networks.get(path);
    if (network === undefined) return;
    this.networks.delete(path);
    const count = this.countOf(network) - 1;
    if (count) this.counts.set(network, count);
    else this.counts.delete(network);
  }

  private countOf = (network: string) => this.counts.get(network) ?? 0;
}
