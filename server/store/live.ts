import { groupsOf } from '@/data/rules/lists';
import type { Change, Documents } from './documents';
import type { HeldResult } from './HeldResult';
import { Listener, MOST_OF_SEARCHES } from './Listener';
import { placesOf } from './listenerPlaces';
import { Places } from './Places';
import type { CompiledQuery } from './queries';
import { Refusals } from './Refusals';
import type { Reader } from './reading';
import type { StoredDocument } from './StoredDocument';
import { inSlices, nextTurn, type Sliced } from './slices';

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
  /** So many listen that this one hears of the latest changes in a moment. */
  readonly isBehind: boolean;
  stop(id: number): void;
  show: Reader['show'];
  close(): void;
}

type Tell = Listener['tell'];
interface Touched {
  listener: Listener;
  changes: Change[];
  isRightChanged: boolean;
}

export interface Live {
  /** Drawn anew at each start. What somebody heard in another one can't be built upon. */
  epoch: string;
  /** All changes of one commit come together. */
  open(reader: Reader, onChange: (changes: LiveChange[]) => void): LiveReader;
}

/** Milliseconds, until others come in between. */
const MOST_OF_TELLING = 20;

function tellAll<T>(tell: Tell, some: Iterable<T>, follow: (one: T) => LiveChange | null): void {
  const changes = [...some].flatMap((one) => follow(one) ?? []);
  if (changes.length) tell(changes);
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
    const touched = new Map<Listener, Touched>();
    const touch = (listener: Listener) => {
      const entry = touched.get(listener) ?? { listener, changes: [], isRightChanged: false };
      touched.set(listener, entry);
      return entry;
    };
    for (const change of changes) {
      for (const place of placesOf(change.path))
        for (const listener of all.listening.at(place)) touch(listener).changes.push(change);
      for (const listener of all.deciding.at(change.path))
        if (listener.lookedAt.isTouchedBy(change)) touch(listener).isRightChanged = true;
    }

    const clients = groupsOf(touched.values(), ({ listener }) => listener.tell);

    const start = performance.now();
    all.searchUntil = start + MOST_OF_SEARCHES;
    for (const [tell, some] of clients) {
      if (behind.has(tell) || performance.now() - start > MOST_OF_TELLING) postpone(tell, some);
      else
        tellAll(tell, some, ({ listener, changes, isRightChanged }) => listener.followOrEnd(changes, isRightChanged));
    }
  });

  /** Whoever is one of thousands who hear of the same. All that one client listens to stays together. */
  const behind = new Map<Tell, Set<Listener>>();

  function postpone(tell: Tell, some: Touched[]): void {
    const listeners = behind.get(tell) ?? new Set();
    for (const { listener, changes, isRightChanged } of some)
      if (listener.postpone(changes, isRightChanged)) listeners.add(listener);
    if (!behind.size) void nextTurn().then(() => inSlices(tellBehind()));
    behind.set(tell, listeners);
  }

  function* tellBehind(): Sliced<void> {
    for (const [tell, listeners] of behind) {
      all.searchUntil = performance.now() + MOST_OF_SEARCHES;
      behind.delete(tell);
      try {
        tellAll(tell, listeners, (listener) => listener.followPostponed());
      } catch (error) {
        console.error('Telling of earlier changes failed:', error);
      }
      yield;
    }
  }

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
        get isBehind() {
          return behind.has(tell);
        },
        stop,
        show: reader.show,
        close() {
          for (const id of [...own.keys()]) stop(id);
        },
      };
    },
  };
}
