import { isId } from '../access/people';
import type { Backend } from '../Backend';
import { type Limited, mayTell } from '../limits';
import { DocumentError } from '../store/DocumentError';
import type { Change as DocumentChange } from '../store/documents';
import type { StoredDocument } from '../store/StoredDocument';
import { nextTurn } from '../store/slices';
import { followPeople } from './comingAndGoing';
import { startDelivery } from './delivery';
import { forgetMarks } from './forgetMarks';
import { tellHiddenAuthors } from './hiddenAuthors';
import { keepOrder } from './keepingOrder';
import { queues } from './queues';
import { remindWhoAsks } from './reminding';
import { keepNoticesShort } from './shortNotices';

/** Acts on what clients queue and sends what waits in the outbox, beginning with what an earlier run left. */
export function startQueues(backend: Backend): { close(): Promise<void> } {
  const { documents } = backend;
  const delivery = startDelivery(backend);
  let isClosed = false;

  /** One after the other, so that notices arrive in the order of what caused them. Nobody waits for what others queue. */
  const lines = new Map<string | null, Promise<void>>();
  const enqueue = (path: string, writer: string | null) => {
    const work = (lines.get(writer) ?? Promise.resolve()).then(() => act(backend, path, () => !isClosed));
    lines.set(writer, work);
    void work.then(() => lines.get(writer) === work && lines.delete(writer));
    return work;
  };
  const actOnLeftovers = async () => {
    for (const collection of Object.keys(queues)) {
      // All of them at once may not fit into the memory.
      let some: Promise<void>[] = [];
      for (const { path, writer, plain } of documents.firstIn(collection, MOST_LEFT)) {
        if (isClosed) return;
        some.push(enqueue(path, writerOf({ writer, plain })));
        if (some.length < MOST_AT_ONCE) continue;
        await Promise.all(some);
        some = [];
      }
      await Promise.all(some);
    }
  };

  // Earlier versions put messages there that nobody took, wherever no push service was set.
  const clearing = backend.data
    .clearTree('delivered_pushes')
    .catch((error) => console.error('Clearing failed:', error));

  followPeople(backend);
  remindWhoAsks(backend);
  keepOrder(backend);
  keepNoticesShort(backend);
  tellHiddenAuthors(backend);
  const forgetting = forgetMarks(backend);
  documents.onCommit((changes) => {
    for (const change of changes) demandLimits(backend, change);
  });
  documents.onStored((changes) => {
    for (const { path, before, after } of changes) if (!before && after && queueOf(path)) enqueue(path, after.writer);
    const isSent = ({ path, after }: DocumentChange) => path.startsWith('backend_') && after?.plain.isWaiting;
    const waiting = changes.filter(isSent).map(({ path, after }) => ({ path, data: after?.plain ?? {} }));
    if (waiting.length) delivery.add(waiting);
  });
  const leftovers = actOnLeftovers().catch((error) => console.error('The queues could not be read:', error));

  return {
    async close() {
      isClosed = true;
      await Promise.all([clearing, forgetting.close(), leftovers, ...lines.values()]);
      await delivery.close();
    },
  };
}

const MOST_LEFT = 1_000_000;
const MOST_AT_ONCE = 1000;

const queueOf = (path: string) => {
  const [collection = '', , ...deeper] = path.split('/');
  return deeper.length === 0 && Object.hasOwn(queues, collection) ? queues[collection] : undefined;
};

/** Of an effect that goes on, the backend has written the document last, and noted there whose it is. */
const writerOf = ({ writer, plain }: Pick<StoredDocument, 'writer' | 'plain'>): string | null =>
  writer ?? (isId(plain.writer) ? plain.writer : null);

/** The document ends together with its last effect: whatever happens in between, it takes effect once. */
async function act({ data, documents, ...backend }: Backend, path: string, mayGoOn: () => boolean): Promise<void> {
  const queue = queueOf(path);
  try {
    const step = () =>
      data.change(async (change) => {
        const queued = await change.read(path);
        const stored = documents.get(path);
        if (!queued || !stored || !queue) return null;
        const writer = writerOf(stored);
        const rest = await queue.effect(change, queued, { ...backend, writer });
        if (rest) change.merge(path, { ...rest, writer });
        else change.remove(path);
        return rest ? { writer } : null;
      });
    for (let goesOn = mayGoOn(); goesOn; ) {
      const rest = await step();
      // Of all that take long, one does a part at a time.
      if (rest) await nextTurn(rest.writer ?? undefined);
      goesOn = !!rest && mayGoOn();
    }
  } catch (error) {
    console.error(`${path} had no effect:`, error);
    // What is too large will always be. Anything else stays where it is, and the next start tries again.
    if (error instanceof DocumentError) await data.change(async (change) => change.remove(path));
  }
}

/**
 * Counted when the document is added, so that its writer hears of it. Not as "too many": on that answer the
 * client would repeat the write for ever and hold back all that follow it.
 */
function demandLimits({ limits }: Backend, change: DocumentChange): void {
  const writer = change.after?.writer;
  const limit = writer ? limitOf(change, writer) : undefined;
  if (!writer || !limit) return;
  const isTaken = limit === 'notice' ? mayTell(limits, writer, receiverOf(change)) : limits.take(limit, writer);
  if (!isTaken) throw new DocumentError('PERMISSION_DENIED', 'Too many of these. Please try again later.');
}

function receiverOf({ path, after }: DocumentChange): string | undefined {
  const receiver = /^users\/([^/]+)/.exec(path)?.[1] ?? after?.plain.toUserId;
  return isId(receiver) ? receiver : undefined;
}

function limitOf({ path, before, after }: DocumentChange, writer: string): Limited | undefined {
  if (before || !after) return undefined;
  if (path.startsWith('teams/')) return 'teamLink';
  // They come by themselves into lists of others.
  if (/^(posts|help|message_threads)\/[^/]+$/.test(path)) return 'post';
  const isOthers = !`${path}/`.startsWith(`users/${writer}/`);
  return isOthers && /^users\/[^/]+\/notifications\//.test(path) ? 'notice' : queueOf(path)?.limit;
}
