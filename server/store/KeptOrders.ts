import type { CompiledQuery } from './queries';
import type { StoredDocument } from './StoredDocument';
import { inSlices, merged, type Sliced, sorted } from './slices';

/** Smaller collections are sorted anew for each query: that takes no longer than a millisecond. */
const LARGE = 1000;
const MOST_ORDERS = 4;
/** They are sorted for each query. With more the order is made anew, while others go on by the one there is, */
const MANY_CHANGED = 50;
/** but not with more than these: to compare two may take as long as to read all of them. */
const MOST_CHANGED = 200;
/**
 * An order keeps documents as they were when it was made. Once these have more than this part of the collection's weight, it
 * goes: somebody may delete one large collection after the other.
 */
const MOST_OUTDATED = 1 / 4;

interface Whole {
  readonly documents: ReadonlyMap<string, StoredDocument>;
  readonly weight: number;
}

interface Order {
  sorted: StoredDocument[];
  /** Written since: what the list says of them is out of date. */
  changed: Set<string>;
  /** The weight of these. */
  outdated: number;
}

/**
 * The orders that a large collection was last asked for in, so that its first ten documents are found without
 * looking at all others. They belong to the collection and hear of each of its changes; a fifth order takes the
 * place of the one that was not asked for the longest.
 */
export class KeptOrders {
  private readonly orders = new Map<string, Order>();
  private sorting: Order | null = null;

  constructor(private readonly whole: Whole) {}

  /** `weight`: of the document as it was, or as it is if it's new. */
  noteChange(id: string, weight: number): void {
    const note = (order: Order) => {
      if (!order.changed.has(id)) order.outdated += weight;
      order.changed.add(id);
    };
    for (const [key, order] of this.orders) {
      note(order);
      if (this.isOutdated(order)) this.orders.delete(key);
    }
    if (this.sorting) note(this.sorting);
  }

  private isOutdated = ({ outdated }: Order) => outdated > MOST_OUTDATED * this.whole.weight;

  /** The whole collection as it stands, in the query's order. Null if that order isn't kept, or out of date; soon it will be. */
  documentsFor(query: CompiledQuery): Iterable<StoredDocument | null> | null {
    if (this.whole.documents.size < LARGE) return null;
    const key = JSON.stringify(query.orderBy);
    const order = this.orders.get(key);
    if (!order || order.changed.size > MANY_CHANGED)
      this.sort(key, query, order).catch((error) => console.error('A collection could not be sorted:', error));
    if (!order || order.changed.size > MOST_CHANGED) return null;
    this.keep(key, order);
    return this.walk(order, query);
  }

  private async sort(key: string, query: CompiledQuery, former?: Order): Promise<void> {
    if (this.sorting) return;
    const order: Order = { sorted: [], changed: new Set(), outdated: 0 };
    this.sorting = order;
    try {
      order.sorted = await inSlices(this.sortedNow(query, former));
      if (!this.isOutdated(order)) this.keep(key, order);
    } finally {
      this.sorting = null;
    }
  }

  private *sortedNow({ hasOrder, compare }: CompiledQuery, former?: Order): Sliced<StoredDocument[]> {
    const changed = new Set(former?.changed ?? this.whole.documents.keys());
    const known = former?.sorted.filter(({ id }) => !changed.has(id)) ?? [];
    const others: StoredDocument[] = [];
    for (const id of changed) {
      const document = this.whole.documents.get(id);
      if (document && hasOrder(document)) others.push(document);
      yield;
    }
    return yield* merged(known, yield* sorted(others, compare), compare);
  }

  private keep(key: string, order: Order): void {
    this.orders.delete(key);
    this.orders.set(key, order);
    const [oldest] = this.orders.keys();
    if (this.orders.size > MOST_ORDERS && oldest !== undefined) this.orders.delete(oldest);
  }

  /** Gives the documents as they stand at its first step. Null: others may come in between, as long ones have to be read. */
  private *walk({ sorted, changed }: Order, { hasOrder, compare }: CompiledQuery): Iterable<StoredDocument | null> {
    const outdated = new Set(changed);
    const current = [...outdated].flatMap((id) => this.whole.documents.get(id) ?? []);
    const ordered: StoredDocument[] = [];
    for (const document of current) {
      if (hasOrder(document)) ordered.push(document);
      if (document.isLong) yield null;
    }
    const inserted = ordered.sort(compare).values();
    let next = inserted.next().value;
    for (const document of sorted) {
      if (outdated.has(document.id)) continue;
      for (; next && compare(next, document) < 0; next = inserted.next().value) yield next;
      yield document;
    }
    for (; next; next = inserted.next().value) yield next;
  }
}
