/** What stands at each place, found without looking at the others. Places with nothing left are forgotten. */
export class Places<T extends object> {
  /** At most places there is one, and tens of thousands of sets for them would take more room than they do. */
  private readonly all = new Map<string, T | Set<T>>();

  has(place: string): boolean {
    return this.all.has(place);
  }

  at(place: string): Iterable<T> {
    const there = this.all.get(place);
    if (there instanceof Set) return there;
    return there ? [there] : [];
  }

  add(place: string, item: T): void {
    const there = this.all.get(place);
    if (there instanceof Set) there.add(item);
    else this.all.set(place, there && there !== item ? new Set([there, item]) : item);
  }

  remove(place: string, item: T): void {
    const there = this.all.get(place);
    if (there instanceof Set) there.delete(item);
    if (there === item || (there instanceof Set && !there.size)) this.all.delete(place);
  }
}
