/** What stands at each place, found without looking at the others. Places with nothing left are forgotten. */
export class Places<T> {
  private readonly all = new Map<string, Set<T>>();

  at(place: string): Iterable<T> {
    return this.all.get(place) ?? [];
  }

  add(place: string, item: T): void {
    const there = this.all.get(place);
    if (there) there.add(item);
    else this.all.set(place, new Set([item]));
  }

  remove(place: string, item: T): void {
    const there = this.all.get(place);
    there?.delete(item);
    if (!there?.size) this.all.delete(place);
  }
}
