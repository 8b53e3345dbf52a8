import type { Caller } from '../access/caller';
import type { Committed, Documents } from '../store/documents';
import { formatVersion } from '../store/values';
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
    const writes = asList(message.writes, '"writes"');
    // An empty list is the client's goodbye.
    if (writes.length)
      this.send(JSON.stringify({ streamToken, ...commit(this.documents, this.names, this.callerNow(), writes) }));
  }

  end(): void {}
}

export function commit(documents: Documents, names: Names, caller: Caller, writes: unknown[]): object {
  const parsed = writes.map((write) => parseWrite(write, names));
  return committedJson(documents.commit(parsed, { writer: caller?.uid, mayChange: mayChange(caller, documents) }));
}

const committedJson = ({ version, results }: Committed) => ({
  commitTime: formatVersion(version),
  writeResults: results.map(({ updated, transforms }) => ({
    updateTime: formatVersion(updated),
    ...(transforms.length && { transformResults: transforms }),
  })),
});
