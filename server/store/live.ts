import type { Change, Documents } from './documents';
import { allIn } from './FairLine';
import { HeldResult } from './HeldResult';
import {
  type Client,
  Listener,
  latestIn,
  type Missable,
  type Missed,
  MOST_OF_SEARCHES,
  missMore,
  type News,
  type NewsAt,
  NO_NEWS,
  OF_ONE,
} from './Listener';
import { placesOf } from './listenerPlaces';
import { Places } from './Places';
import type { CompiledQuery } from './queries';
import { Refusals } from './Refusals';
import { fieldsChangedBy, namesChangedBy, type Reader } from './reading';
import type { StoredDocument } from './StoredDocument';
import { clearSoon, lookingSoon, nextTurn, type Sliced } from './slices';
import { tellInTurn } from './tellInTurn';

/** What somebody listens to: the documents of a query, or one document by its path. */
export type Subject = CompiledQuery | string;

export interface LiveChange {
  id: number;
  /** New in the result, or changed. */
  changed: StoredDocument[];
  /** No longer in the result, although they exist. */
  left: StoredDocument[];
  /** Of all of these. */
  lettersLeft: number;
  /** Out of the result, and out of what the reader may know, or too long to be told with so many others. */
  hidden: string[];
  deleted: string[];
  /** The reader lost the right to listen, which ends it. */
  isRefused: boolean;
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
  /** To find out what else has changed takes long. It is told when it is known. */
  isLate: boolean;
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
  /** Of memory, by now, for all that matches what it listens to. */
  readonly letters: number;
  stop(id: number): void;
  show: Reader['show'];
  close(): void;
}

interface Touched {
  listener: Listener;
  news: News;
  isRightChanged: boolean;
}

/** What a commit means for a client. */
interface Concern {
  news: NewsAt[];
  /** Whose rights may have changed. */
  decided: Set<Listener>;
}

/** What a listener has to tell. */
type Told = [Listener, LiveChange];

/** Of each client, what listens and has something to tell. */
type Waiting = Map<Client, Set<Listener>>;

export interface Live {
  /** Drawn anew at each start. What somebody heard in another one can't be built upon. */
  epoch: string;
  /** All changes of one commit come together, unless they are very many. `network`: from where somebody listens. */
  open(reader: Reader, network: string, onChange: Client['tell']): LiveReader;
}

const lettersOf = (changes: News['changes']) => changes.reduce((sum, { after }) => sum + (after?.text.length ?? 0), 0);

/** Milliseconds, until others come in between. */
const MOST_OF_TELLING = 20;
/**
 * What takes longer is told in turn from then on, for so many times as long: one of hundreds who have a folder open may make tiny
 * changes there without end.
 */
const MUCH_TELLING = 10;
const PAUSES = 4;
/** Looks at one change by one listener. Whoever listens in thousands of ways hears of larger commits in a moment. */
const MOST_LOOKS = 5000;
/** Milliseconds. A search that takes longer stands in line. */
const QUICK = 2;
/** Documents, for all that a client listens to. */
const MOST_TOLD_TOGETHER = 10_000;
/** Letters of these. Each is read for it, and one search may find few of them. */
const MOST_LETTERS_TOGETHER = 2_000_000;

export function openLive(documents: Documents): Live {
  const all = {
    documents,
    /** By the place they listen to, so that a commit finds those it concerns and no others. Each may do so in thousands of ways. */
    listening: new Places<Client>(),
    /** By the documents that their rights were read from. */
    deciding: new Places<Listener>(),
    refusals: new Refusals(),
  };

  let restsUntil = 0;
  documents.onStored((changes) => {
    const concerned = new Map<Client, Concern>();
    const concern = (client: Client) => {
      const entry = concerned.get(client) ?? { news: [], decided: new Set() };
      concerned.set(client, entry);
      return entry;
    };
    for (const news of newsAt(changes)) for (const client of all.listening.at(news[0])) concern(client).news.push(news);
    const start = performance.now();
    const isTime = start >= restsUntil;
    for (const change of changes) {
      const isChanged = fieldsChangedBy(change);
      for (const listener of all.deciding.at(change.path)) {
        if (performance.now() - start > MOST_OF_TELLING) {
          decideSoon(change.path, namesChangedBy(change, isChanged));
          break;
        }
        if (listener.lookedAt.isTouchedBy(change.path, isChanged)) concern(listener.client).decided.add(listener);
      }
    }

    for (const [client, each] of concerned) {
      if (!isTime || isBehind(client) || performance.now() - start > MOST_OF_TELLING) {
        miss(client, each);
        continue;
      }
      const some = touchedBy(client, each);
      const looks = some.reduce((sum, { news }) => sum + news.changes.length, 0);
      if (looks > MOST_LOOKS) postpone(client, some);
      else tellNow(client, some, start);
    }
    const took = performance.now() - start;
    if (took > MUCH_TELLING) restsUntil = start + PAUSES * took;
  });

  /** What they hear until then is weighed by the rights that they have by now. */
  const decideSoon = lookingSoon(function* (path, names) {
    // Whoever searches anew stands there once more.
    for (const listener of [...all.deciding.at(path)]) {
      if (listener.lookedAt.isTouchedBy(path, (name) => names.has(name)))
        postpone(listener.client, [{ listener, news: NO_NEWS, isRightChanged: true }]);
      yield;
    }
  });

  function newsAt(changes: Change[]): Map<string, News> {
    const places = new Map<string, Missable[]>();
    for (const { path, after } of changes) {
      const change = { path, after };
      for (const place of placesOf(path)) {
        const there = places.get(place);
        if (there) there.push(change);
        else if (all.listening.has(place)) places.set(place, [change]);
      }
    }
    return new Map([...places].map(([place, some]) => [place, { changes: some, letters: lettersOf(some) }]));
  }

  function touchedBy(client: Client, { news, decided }: Concern): Touched[] {
    const touched = new Map<Listener, Touched>();
    for (const listener of decided) touched.set(listener, { listener, news: NO_NEWS, isRightChanged: true });
    for (const [place, some] of news)
      for (const listener of client.listening.at(place))
        touched.set(listener, { listener, news: some, isRightChanged: decided.has(listener) });
    return [...touched.values()];
  }

  function tellNow(client: Client, some: Touched[], start: number): void {
    const changes: Told[] = [];
    for (const [at, { listener, news, isRightChanged }] of some.entries()) {
      // Already one look at a long record may take its time.
      if (performance.now() - start > MOST_OF_TELLING) {
        postpone(client, some.slice(at));
        break;
      }
      const change = listener.follow(news, isRightChanged, start + MOST_OF_SEARCHES);
      if (change === 'later') wait(searching, client, listener);
      else if (change) changes.push([listener, change]);
    }
    tell(client, changes);
  }

  function tell(client: Client, told: Told[]): void {
    // The client may listen to something else by that number since.
    const changes = told.filter(([{ isEnded }]) => !isEnded).map(([, change]) => change);
    if (changes.length) tellAll(client, changes);
  }

  /** Nothing new: only that the client has heard of all. */
  function tellAll(client: Client, changes: LiveChange[]): void {
    try {
      client.tell(changes);
    } catch (error) {
      console.error('Telling of changes failed:', error);
    }
  }

  /**
   * Whoever is one of thousands who hear of the same, or hears of what takes long to find. Nobody waits for what somebody
   * listens to in another network.
   */
  const behind = new Map<string, Waiting>();
  const searching = new Map<string, Waiting>();

  const isBehind = (client: Client) => [behind, searching].some((all) => !!all.get(client.network)?.has(client));

  function postpone(client: Client, some: Touched[]): void {
    for (const { listener, news, isRightChanged } of some)
      if (listener.postpone(news, isRightChanged)) wait(behind, client, listener);
  }

  /** To tell each of its listeners that there is something may already take long. */
  function miss(client: Client, { news, decided }: Concern): void {
    for (const [, some] of news) client.missedInAll += some.changes.length + some.letters / OF_ONE;
    // Else who listens in thousands of ways to what changes without end would fill the memory.
    if (client.missedInAll > MOST_TOLD_TOGETHER) client.missed = [];
    else client.missed.push(news);
    if (decided.size) postpone(client, touchedBy(client, { news: [], decided }));
    wait(behind, client);
  }

  /** In the client's own turn, or when one of its listeners must know all. */
  function tellListeners(client: Client): void {
    if (client.missedInAll > MOST_TOLD_TOGETHER)
      postpone(
        client,
        [...client.listeners()].map((listener) => ({ listener, news: NO_NEWS, isRightChanged: true })),
      );
    const places = new Map<string, Missed>();
    for (const [place, some] of client.missed.flat()) places.set(place, missMore(places.get(place), some));
    for (const [place, missed] of places) {
      const news = { changes: latestIn(missed), letters: missed.letters };
      const some = [...client.listening.at(place)];
      postpone(
        client,
        some.map((listener) => ({ listener, news, isRightChanged: missed.isAllOpen })),
      );
    }
    client.missed = [];
    client.missedInAll = 0;
  }

  function wait(where: typeof behind, client: Client, listener?: Listener): void {
    const { network } = client;
    const waiting: Waiting = where.get(network) ?? new Map();
    const listeners = waiting.get(client) ?? new Set();
    waiting.set(client, listeners);
    if (listener) listeners.add(listener);
    if (where.has(network)) return;
    where.set(network, waiting);
    if (where === searching) void searchBehind(network, waiting);
    else tellInTurn(network, tellBehind(network, waiting));
  }

  function* tellBehind(network: string, waiting: Waiting): Sliced<void> {
    while (waiting.size)
      for (const [client, listeners] of waiting) {
        tellListeners(client);
        const some = [...listeners];
        // What comes from now on is told next.
        listeners.clear();
        let changes: Told[] = [];
        let told = 0;
        let letters = 0;
        /** Each goes out once, however many listeners tell of it. */
        const known = new Set<StoredDocument>();
        for (const listener of some) {
          const change = listener.followPostponed(performance.now() + QUICK);
          if (change === 'later') {
            wait(searching, client, listener);
          } else if (change) {
            changes.push([listener, change]);
            told += change.changed.length;
            for (const document of change.changed) {
              if (!known.has(document)) letters += document.letters;
              known.add(document);
            }
          }
          if (told > MOST_TOLD_TOGETHER || letters > MOST_LETTERS_TOGETHER) {
            tell(client, changes);
            [changes, told, letters] = [[], 0, 0];
            known.clear();
          }
          yield;
        }
        if (!listeners.size && !client.missedInAll) waiting.delete(client);
        tell(client, changes);
      }
    behind.delete(network);
  }

  /** One after the other: each may hold much, and thousands may be set off by one write. */
  async function searchBehind(network: string, waiting: Waiting): Promise<void> {
    await nextTurn(allIn(network));
    while (waiting.size)
      for (const [client, listeners] of waiting) {
        const [listener] = [...listeners] as [Listener];
        const held = new HeldResult(allIn(network));
        let isTold = false;
        for await (const change of listener.searchAnew(held)) {
          tell(client, [[listener, change]]);
          isTold = true;
        }
        listeners.delete(listener);
        if (!listeners.size) waiting.delete(client);
        if (listener.isBehind) wait(behind, client, listener);
        // That it has all by now.
        if (isTold && !listener.isEnded) tellAll(client, []);
        held.letGo();
      }
    searching.delete(network);
  }

  return {
    epoch: crypto.randomUUID(),
    open(reader, network, onChange) {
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
      /** Each may stand at thousands of documents that its rights depend on. */
      function* stopAll(): Sliced<void> {
        for (const id of [...own.keys()]) {
          stop(id);
          yield;
        }
      }
      const client: Client = {
        network,
        listening: new Places(),
        listeners: () => own.values(),
        missed: [],
        missedInAll: 0,
        tell(changes) {
          for (const { id, isRefused } of changes) if (isRefused) refuse(id);
          onChange(changes);
        },
      };
      return {
        async listen(id, subject, how) {
          stop(id);
          const listener = new Listener(id, subject, reader, client, all);
          own.set(id, listener);
          let started: Started | null = null;
          try {
            started = await listener.start(how);
          } finally {
            if (!started && !listener.isEnded) refuse(id);
          }
          return started;
        },
        catchUp(id) {
          const listener = own.get(id);
          tellListeners(client);
          const caughtUp = listener?.catchUp() ?? null;
          if (!caughtUp || !listener) refuse(id);
          else if (caughtUp.isLate) wait(searching, client, listener);
          return caughtUp;
        },
        get isBehind() {
          return isBehind(client);
        },
        get letters() {
          let sum = 0;
          for (const { letters } of own.values()) sum += letters;
          return sum;
        },
        stop,
        show: reader.show,
        close() {
          clearSoon(network, stopAll());
        },
      };
    },
  };
}
