import type { Change, Documents } from './documents';
import type { HeldResult } from './HeldResult';
import { Listener, MOST_OF_SEARCHES } from './Listener';
import { placesOf } from './listenerPlaces';
import { Places } from './Places';
import type { CompiledQuery } from './queries';
import { Refusals } from './Refusals';
import type { Reader } from './reading';
import type { StoredDocument } from './StoredDocument';

/** What somebody listens to: the documents of a query, or one document by its path. */
export type Subject = CompiledQuery | string;

export interface LiveChange {
  id: number;
  /** New in the result, or changed. */
  changed: StoredDocument[];
  /** No longer in the result, although they exist. */
  left: StoredDocument[];
  /** Out of the result, and out of what the reader may know. */
  hidden: string[];
  deleted: string[];
  /** The reader lost the right to listen, which ends it. */
  isRefused: boolean;
  /** What the reader knows is no longer right, and to find what is takes too long here: it has to listen anew. */
  isOutdated?: boolean;
}

export interface Started {
  /** All that match; only those changed since, if `isResumed`. */
  documents: StoredDocument[];
  isResumed: boolean;
}

export interface Beginning {
  /** Has what is found until that is sent. */
  held: HeldResult;
  /** The version that the listener knows already. */
  since?: number;
}

export interface CaughtUp {
  change: LiveChange | null;
  /** How many documents match in all. */
  count: number;
}

export interface LiveReader {
  /** Null: refused. */
  listen(id: number, subject: Subject, how: Beginning): Promise<Started | null>;
  /** What has changed since `listen` searched; later changes are told as they come. Null: refused. */
  catchUp(id: number): CaughtUp | null;
  stop(id: number): void;
  close(): void;
}

export interface Live {
  /** Drawn anew at each start. What somebody heard in another one can't be built upon. */
  epoch: string;
  /** All changes of one commit come together. */
  open(reader: Reader, onChange: (changes: LiveChange[]) => void): LiveReader;
}

export function openLive(documents: Documents): Live {
  const all = {
    documents,
    /** By the place they listen to, so that a commit finds those it concerns and no others. */
    listening: new Places<Listener>(),
    /** By the documents that their rights were read from. */
    deciding: new Places<Listener>(),
    refusals: new Refusals(),
    searchUntil: 0,
  };

  documents.onStored((changes) => {
    const touched = new Map<Listener, { changes: Change[]; isRightChanged: boolean }>();
    const touch = (listener: Listener) => {
      const entry = touched.get(listener) ?? { changes: [], isRightChanged: false };
      touched.set(listener, entry);
      return entry;
    };
    for (const change of changes) {
      for (const place of placesOf(change.path))
        for (const listener of all.listening.at(place)) touch(listener).changes.push(change);
      for (const listener of all.deciding.at(change.path))
        if (listener.lookedAt.isTouchedBy(change)) touch(listener).isRightChanged = true;
    }

    all.searchUntil = performance.now() + MOST_OF_SEARCHES;
    const told = new Map<Listener['tell'], LiveChange[]>();
    for (const [listener, { changes, isRightChanged }] of touched) {
      const change = listener.followOrEnd(changes, isRightChanged);
      if (!change) continue;
      const earlier = told.get(listener.tell);
      if (earlier) earlier.push(change);
      else told.set(listener.tell, [change]);
    }
    for (const [tell, changes] of told) tell(changes);
  });

  return {
    epoch: crypto.randomUUID(),
    open(reader, onChange) {
      const own = new Map<number, Listener>();
      const stop = (id: number) => {
        own.get(id)?.end();
        own.delete(id);
      };
      const refuse = (id: number) => {
        const place = own.get(id)?.place;
        if (place) all.refusals.note(place, documents.version);
        stop(id);
      };
      const tell = (changes: LiveChange[]) => {
        for (const { id, isRefused } of changes) if (isRefused) refuse(id);
        onChange(changes);
      };
      return {
        async listen(id, subject, how) {
          stop(id);
          const listener = new Listener(id, subject, reader, tell, all);
          own.set(id, listener);
          let started: Started | null = null;
          try {
            started = await listener.start(how);
          } finally {
            if (!started) refuse(id);
          }
          return started;
        },
        catchUp(id) {
          const caughtUp = own.get(id)?.catchUp() ?? null;
          if (!caughtUp) refuse(id);
          return caughtUp;
        },
        stop,
        close() {
          for (const id of [...own.keys()]) stop(id);
        },
      };
    },
  };
}
