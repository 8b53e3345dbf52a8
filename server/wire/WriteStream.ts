import type { Caller } from '../access/caller';
import type { Committed, Documents } from '../store/documents';
import { valueAt } from '../store/fieldPaths';
import { formatVersion } from '../store/values';
import { transformResult, type Write } from '../store/writes';
import { asList, type Json, type Names, parseWrite } from './firestoreForms';
import { mayChange } from './firestoreReader';

/** The client asks for nothing of it, but takes no empty one. */
const streamToken = 'AA==';

/** Takes a client's writes in their order. */
export class WriteStream {
  private isGreeted = false;

  constructor(
    private readonly documents: Documents,
    private readonly names: Names,
    private readonly callerNow: () => Caller,
    private readonly send: (json: string) => void,
  ) {}

  receive(message: Json): void {
    if (!this.isGreeted) {
      this.names.checkDatabase(message.database);
      this.isGreeted = true;
      this.send(JSON.stringify({ streamId: 'writes', streamToken }));
      return;
    }
    const writes = asList(message.writes, '"writes"').map((write) => parseWrite(write, this.names));
    // An empty list is the client's goodbye.
    if (!writes.length) return;
    const caller = this.callerNow();
    const committed = findEarlier(this.documents, caller, writes) ?? commit(this.documents, caller, writes);
    this.send(JSON.stringify({ streamToken, ...committedJson(committed) }));
  }

  end(): void {}
}

export const commit = (documents: Documents, caller: Caller, writes: Write[]): Committed =>
  documents.commit(writes, { writer: caller?.uid, mayChange: mayChange(caller, documents) });

/**
 * A client whose connection broke before the answer sends its writes again, without a word about it. Where they
 * add a document they can be told: its id is drawn anew for each addition.
 */
function findEarlier(documents: Documents, caller: Caller, writes: Write[]): Committed | null {
  const added = writes.find(({ mustBe }) => mustBe && 'exists' in mustBe && !mustBe.exists);
  const version = added && caller && documents.additionBy(caller.uid, added.path);
  if (!version) return null;
  const heldAt = (path: string, field: string[]) => valueAt(documents.get(path)?.fields ?? {}, field);
  const results = writes.map((write) => ({
    updated: version,
    transforms:
      write.kind === 'set'
        ? (write.transforms ?? []).map((each) => transformResult(heldAt(write.path, each.field)))
        : [],
  }));
  return { version, results };
}

export const committedJson = ({ version, results }: Committed) => ({
  commitTime: formatVersion(version),
  writeResults: results.map(({ updated, transforms }) => ({
    updateTime: formatVersion(updated),
    ...(transforms.length && { transformResults: transforms }),
  })),
});
