import type { Caller } from '../access/caller';
import { mayAskFor, mayHearOf, mayReadDocument, mayWriteAt, takesUnseen } from '../access/documents';
import { isShownInParts } from '../access/views';
import type { Backend } from '../Backend';
import { noteRefusedWrite } from '../noteRefusedWrite';
import { DocumentError, invalid, refusedRead } from '../store/DocumentError';
import { type Committed, type Documents, MOST_OF_COMMIT } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import { valueAt } from '../store/fieldPaths';
import { inSlices, type Sliced } from '../store/slices';
import { formatVersion } from '../store/values';
import { transformResult, type Write } from '../store/writes';
import { type Json, type Names, parseWrites } from './firestoreForms';
import { mayChange, namesHidden, readerFor } from './firestoreReader';

/** The client asks for nothing of it, but takes no empty one. */
const streamToken = 'AA==';

/** Takes a client's writes in their order. */
export class WriteStream {
  readonly size = 0;
  private isGreeted = false;

  constructor(
    private readonly backend: Pick<Backend, 'database' | 'documents' | 'now'>,
    private readonly names: Names,
    private readonly callerNow: () => Caller,
    private readonly asker: string,
    private readonly send: (json: string) => void,
  ) {}

  async receive(message: Json): Promise<void> {
    if (!this.isGreeted) {
      this.names.checkDatabase(message.database);
      this.isGreeted = true;
      this.send(JSON.stringify({ streamId: 'writes', streamToken }));
      return;
    }
    const writes = await inSlices(parseWrites(message.writes, this.names), this.asker);
    // An empty list is the client's goodbye.
    if (!writes.length) return;
    await inSlices(readAhead(this.backend, this.callerNow(), writes), this.asker);
    const committed = await this.backend.database.writeSoon(() => {
      const caller = this.callerNow();
      return findEarlier(this.backend.documents, caller, writes) ?? commit(this.backend, caller, writes);
    }, this.asker);
    this.send(JSON.stringify({ streamToken, ...committedJson(committed) }));
  }

  end(): void {}
}

/** Fewer are stored as quickly as they are looked at. */
const FEW_WRITES = 10;

/**
 * Where the memory doesn't hold the database, a commit of hundreds waits for thousands of pages of the disk, and everybody with it. So they are
 * read before, while others go on. Not what is closed to the writer: how long it takes would tell what stands there.
 */
export function* readAhead({ documents }: Pick<Backend, 'documents'>, caller: Caller, writes: Write[]): Sliced<void> {
  if (writes.length <= FEW_WRITES) return;
  const { look } = evidenceIn(documents);
  for (const write of new Map(writes.map((each) => [each.path, each])).values()) {
    yield;
    if (!mayAskFor(caller, write.path, look)) continue;
    const stored = documents.get(write.path);
    if (stored && !mayReadDocument(caller, write.path, stored.plain, look)) continue;
    yield* documents.readAhead(write.path, write.kind === 'set' ? write.fields : undefined);
  }
}

export function commit(backend: Pick<Backend, 'documents' | 'now'>, caller: Caller, writes: Write[]): Committed {
  const { documents } = backend;
  const { look } = evidenceIn(documents);
  const isBlind = writes.map(({ path }) => !mayAskFor(caller, path, look));
  const unseen = new Set<string>();
  for (const [at, write] of writes.entries()) {
    const { kind, path } = write;
    const isSurmise = isBlind[at] && (kind === 'verify' || unseen.has(path) || !takesUnseen(write));
    if (isBlind[at]) unseen.add(path);
    if (!isSurmise && mayWriteAt(caller, path, () => look(path), look)) continue;
    noteRefusedWrite(path);
    throw refusedRead();
  }
  try {
    demandSight(caller, documents, writes);
    const { version, results } = documents.commit(writes, {
      writer: caller?.uid,
      unseen,
      mayChange: mayChange(caller, backend),
    });
    // To add nothing to a figure, and hear what it is, would be to read it.
    return { version, results: results.map((result, at) => (isBlind[at] ? untold(result, version) : result)) };
  } catch (error) {
    const tells = error instanceof DocumentError && error.reason !== 'PERMISSION_DENIED';
    // Whether a write's conditions hold, or there is room for it beside what is stored, tells what that is. For the latter also
    // what others see nothing of counts.
    const isTooMuch = tells && error.reason === 'INVALID_ARGUMENT';
    const { look: lookAgain } = evidenceIn(documents);
    const mayHear = ({ path }: Write) =>
      mayHearOf(caller, path, lookAgain(path), lookAgain) && !(isTooMuch && isShownInParts(caller, path));
    throw tells && !writes.every(mayHear) ? refusedRead() : error;
  }
}

/** What is too much for one commit isn't looked at, either: a short request may name hundreds of the longest documents. */
function demandSight(caller: Caller, documents: Documents, writes: Write[]): void {
  let letters = 0;
  const seen = { ...documents, look: evidenceIn(documents).look };
  for (const write of writes) {
    letters += write.kind === 'set' ? (documents.get(write.path)?.text.length ?? 0) : 0;
    if (letters > MOST_OF_COMMIT) throw invalid('The commit is too large');
    if (namesHidden(caller, seen, write)) throw refusedRead();
  }
}

const untold = ({ transforms }: Committed['results'][number], version: number) => ({
  updated: version,
  transforms: transforms.map(() => transformResult(undefined)),
});

/**
 * A client whose connection broke before the answer sends its write again, without a word about it. Additions can
 * be told, as their ids are drawn anew each time. Other writes of clients don't demand that a document is missing.
 */
function findEarlier(documents: Documents, caller: Caller, [write, ...others]: Write[]): Committed | null {
  if (!caller || others.length || write?.kind !== 'set' || !isAddition(write)) return null;
  const { path, transforms = [] } = write;
  const version = documents.createdAt(path);
  if (!version) return null;
  const document = documents.get(path);
  const fields = document ? readerFor(caller, documents).show(document).fields : {};
  // The answer tells some of its content, or that it was there.
  if (document?.writer !== caller.uid && !mayHearOf(caller, path, documents.look(path), documents.look)) return null;
  const results = transforms.map(({ field }) => transformResult(valueAt(fields, field)));
  return { version, results: [{ updated: version, transforms: results }] };
}

const isAddition = ({ mustBe }: Write) => !!mustBe && 'exists' in mustBe && !mustBe.exists;

export const committedJson = ({ version, results }: Committed) => ({
  commitTime: formatVersion(version),
  writeResults: results.map(({ updated, transforms }) => ({
    updateTime: formatVersion(updated),
    ...(transforms.length && { transformResults: transforms }),
  })),
});
