import type { Plain } from '../access/caller';
import { beginningOf } from './beginnings';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';
import { plainValue } from './values';

/** By these it is decided who may do what. */
const FIELDS = [
  'userId',
  'goalId',
  'access_level',
  'isSharedByLink',
  'status',
  'invitedBy',
  'totalUsers',
  'totalInvited',
];
/** Letters of memory, and what each takes beside its values. */
const MOST = 10_000_000;
const OF_EACH = 500;

interface Glance {
  version: number;
  seen: Plain;
}

/**
 * What rights ask of long records. Each question asks a few words of them, and a short request can put it about hundreds:
 * everybody would wait until these are read.
 */
export class Glances {
  private readonly known = new Recent<Glance>(MOST, ({ seen }) => OF_EACH + JSON.stringify(seen).length);

  get(path: string): Glance | undefined {
    return this.known.get(path);
  }

  /** Of a short one there is nothing to remember. */
  note(path: string, document: StoredDocument | null): Glance | undefined {
    this.known.delete(path);
    if (!document?.isLong) return undefined;
    const { fields, updated } = document;
    // No id is as long as what is cut off. As a copy, or all of a long text would stay with it.
    const seenIn = (field: string) => fields[field] && plainValue(structuredClone(beginningOf(fields[field])));
    const seen = Object.fromEntries(FIELDS.map((field) => [field, seenIn(field)]));
    const glance = { version: updated, seen };
    this.known.set(path, glance);
    return glance;
  }

  forget(path: string): void {
    this.known.delete(path);
  }
}

/**
 * The record itself, which is read only when somebody asks for more than is known. Whoever decides about hundreds keeps this
 * of each, and never all that they hold.
 */
export function asRecord(seen: Plain, read: () => Plain): Plain {
  return new Proxy(
    {},
    {
      get: (_, name) =>
        typeof name === 'string' && Object.hasOwn(seen, name) ? seen[name] : Reflect.get(read(), name),
      has: (_, name) => Reflect.has(read(), name),
      getOwnPropertyDescriptor: (_, name) => Reflect.getOwnPropertyDescriptor(read(), name),
      ownKeys: () => Reflect.ownKeys(read()),
    },
  );
}
