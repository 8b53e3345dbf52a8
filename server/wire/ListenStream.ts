import { invalid, refusedRead } from '../store/DocumentError';
import type { Documents } from '../store/documents';
import { networkOfAsker } from '../store/FairLine';
import type { HeldResult } from '../store/HeldResult';
import type { Live, LiveChange, LiveReader } from '../store/live';
import { compileQuery } from '../store/queries';
import type { Reader } from '../store/reading';
import type { StoredDocument } from '../store/StoredDocument';
import { inSlices, type Sliced } from '../store/slices';
import { tellInTurn } from '../store/tellInTurn';
import { formatVersion } from '../store/values';
import { asJson, asList, type Json, type Names, parseQuery, toFailure } from './firestoreForms';
import { RepeatedNews } from './RepeatedNews';

/** Far more than anybody shares folders. A client hears of one commit by all its targets together. */
const MOST_TARGETS = 2000;
/** Letters of memory that a target takes beside its result. */
const LISTENER = 1500;
/** Milliseconds, until what has to wait is looked at again. */
const PAUSE = 200;

export interface Line {
  send(json: string): void;
  /** The client is still busy with what was sent. */
  readonly isFull: boolean;
}

/** Answers what a client listens to, and tells it of every change. */
export class ListenStream {
  private readonly reader: LiveReader;
  /** Some of a target's documents are still to come. */
  private isStarting = false;
  /** What each target takes of the memory without its result. */
  private readonly sizes = new Map<number, number>();
  private asked = 0;
  private readonly repeated: RepeatedNews;
  private pause: NodeJS.Timeout | undefined;
  private isOver = false;
  /** Something was sent that the client's listeners haven't heard of. */
  private isNews = false;

  constructor(
    private readonly documents: Documents,
    private readonly names: Names,
    private readonly live: Live,
    reader: Reader,
    private readonly asker: string,
    private readonly line: Line,
  ) {
    this.repeated = new RepeatedNews(line);
    this.reader = live.open(reader, networkOfAsker(asker), (changes) => this.tell(changes));
  }

  get size(): number {
    return this.asked + this.reader.letters + this.repeated.size;
  }

  async receive(message: Json, held: HeldResult): Promise<void> {
    const { addTarget, removeTarget } = message;
    if (addTarget !== undefined) await this.add(asJson(addTarget, 'A target'), held);
    else if (typeof removeTarget === 'number') this.remove(removeTarget);
    else throw invalid('A target must be added or removed');
  }

  end(): void {
    this.isOver = true;
    clearTimeout(this.pause);
    this.reader.close();
  }

  private async add(target: Json, held: HeldResult): Promise<void> {
    const id = target.targetId;
    if (!Number.isSafeInteger(id)) throw invalid('A target needs an id');
    try {
      await this.start(id as number, target, held);
    } catch (error) {
      this.isStarting = false;
      this.reader.stop(id as number);
      this.noteSize(id as number, 0);
      this.sendTarget('REMOVE', id as number, { cause: toFailure(error).cause });
    }
  }

  private async start(id: number, target: Json, held: HeldResult): Promise<void> {
    const since = this.knownVersion(target.resumeToken);
    if (this.sizes.size >= MOST_TARGETS) throw invalid('One client listens to too much');
    this.noteSize(id, LISTENER + JSON.stringify(target).length);
    const started = await this.reader.listen(id, this.subjectOf(target), { held, since });
    if (!started) throw refusedRead();
    this.isStarting = true;
    this.sendTarget('ADD', id);
    if (target.resumeToken && !started.isResumed) this.sendTarget('RESET', id);
    await inSlices(this.sendAll(started.documents, id), this.asker);
    const caughtUp = this.reader.catchUp(id);
    if (!caughtUp) throw refusedRead();
    if (caughtUp.change) this.sendChanges([caughtUp.change]);
    if (started.isResumed) this.send(JSON.stringify({ filter: { targetId: id, count: caughtUp.count } }));
    this.isStarting = false;
    const { readTime, resumeToken } = this.moment();
    this.sendTarget('CURRENT', id, caughtUp.isLate ? { readTime } : { readTime, resumeToken });
    this.sendSnapshot();
  }

  private *sendAll(documents: StoredDocument[], id: number): Sliced<void> {
    for (const document of documents) {
      this.sendDocument(document, [id], []);
      yield;
    }
  }

  private subjectOf(target: Json) {
    if (target.query !== undefined) {
      const { parent, structuredQuery } = asJson(target.query, 'A query');
      return compileQuery(parseQuery(parent, structuredQuery, this.names));
    }
    const names = asList(asJson(target.documents, 'A target').documents, 'Documents');
    if (names.length !== 1) throw invalid('A target can name one document');
    return this.names.documentPath(names[0]);
  }

  private remove(id: number): void {
    this.reader.stop(id);
    this.noteSize(id, 0);
    this.sendTarget('REMOVE', id);
  }

  private noteSize(id: number, size: number): void {
    this.asked += size - (this.sizes.get(id) ?? 0);
    if (size) this.sizes.set(id, size);
    else this.sizes.delete(id);
  }

  private tell(changes: LiveChange[]): void {
    this.sendChanges(changes);
    // Without any it says that the client has all by now.
    if (this.isNews || !changes.length) this.sendSnapshot();
    this.sendLater();
  }

  /** One message for each document, whatever number of targets it concerns. */
  private sendChanges(changes: LiveChange[]): void {
    const documents = new Map<StoredDocument, { targetIds: number[]; removedTargetIds: number[] }>();
    const gone = { documentDelete: new Map<string, number[]>(), documentRemove: new Map<string, number[]>() };
    const noteGone = (paths: Map<string, number[]>, path: string, id: number) => {
      const ids = paths.get(path);
      if (ids) ids.push(id);
      else paths.set(path, [id]);
    };
    const idsOf = (document: StoredDocument) => {
      const ids = documents.get(document) ?? { targetIds: [], removedTargetIds: [] };
      documents.set(document, ids);
      return ids;
    };
    for (const { id, changed, left, hidden, deleted, isRefused } of changes) {
      if (isRefused) {
        this.noteSize(id, 0);
        this.sendTarget('REMOVE', id, { cause: toFailure(refusedRead()).cause });
      }
      for (const document of changed) idsOf(document).targetIds.push(id);
      for (const document of left) idsOf(document).removedTargetIds.push(id);
      for (const path of deleted) noteGone(gone.documentDelete, path, id);
      for (const path of hidden) noteGone(gone.documentRemove, path, id);
    }
    for (const [document, { targetIds, removedTargetIds }] of documents) {
      // What somebody asks for they get whole, as it was found.
      const mustGo = this.isStarting || removedTargetIds.length > 0;
      if (!mustGo && !this.repeated.mayGo(document, targetIds)) continue;
      this.repeated.forget(document.path, [...targetIds, ...removedTargetIds]);
      this.sendDocument(document, targetIds, removedTargetIds);
    }
    for (const [kind, paths] of Object.entries(gone)) {
      const { readTime } = paths.size ? this.moment() : {};
      for (const [path, removedTargetIds] of paths) {
        this.repeated.forget(path, removedTargetIds);
        this.send(JSON.stringify({ [kind]: { document: `${this.names.root}/${path}`, readTime, removedTargetIds } }));
      }
    }
  }

  /** What others change without end comes as the client can take it. */
  private sendLater(): void {
    if (this.repeated.isEmpty || this.pause) return;
    this.pause = setTimeout(() => {
      // Hundreds of lines may be free again at the same moment, and thousands of records wait for each.
      if (this.repeated.isReady) tellInTurn(networkOfAsker(this.asker), this.sendReady());
      else this.pause?.refresh();
    }, PAUSE).unref();
  }

  private *sendReady(): Sliced<void> {
    for (const { path, version, targetIds } of this.repeated.takeReady()) {
      if (this.isOver) return;
      const document = this.documents.get(path);
      const ids = [...targetIds].filter((id) => this.sizes.has(id));
      // If it has changed since, the client hears of that in a moment, or may no longer.
      if (document?.updated === version && ids.length) this.sendDocument(document, ids, []);
      yield;
    }
    if (this.isOver) return;
    if (this.isNews) this.sendSnapshot();
    this.pause = undefined;
    this.sendLater();
  }

  private send(json: string): void {
    this.isNews = true;
    this.line.send(json);
  }

  private sendDocument(document: StoredDocument, targetIds: number[], removedTargetIds: number[]): void {
    const ids = `"targetIds":[${targetIds}],"removedTargetIds":[${removedTargetIds}]`;
    this.send(`{"documentChange":{"document":${this.names.documentJson(this.reader.show(document))},${ids}}}`);
  }

  private sendTarget(targetChangeType: string, id: number, more: object = {}): void {
    this.send(JSON.stringify({ targetChange: { targetChangeType, targetIds: [id], ...more } }));
  }

  /**
   * Only this lets the client's listeners hear of what was sent before it. The token counts for all targets: with it
   * a client that loses its connection now would go on without the documents that it never got.
   */
  private sendSnapshot(): void {
    const { readTime, resumeToken } = this.moment();
    const hasAll = !this.isStarting && !this.reader.isBehind && this.repeated.isEmpty;
    this.send(JSON.stringify({ targetChange: hasAll ? { readTime, resumeToken } : { readTime } }));
    this.isNews = false;
  }

  private moment(): { readTime: string; resumeToken: string } {
    const { version } = this.documents;
    return {
      readTime: formatVersion(version),
      resumeToken: Buffer.from(`${this.live.epoch} ${version}`).toString('base64'),
    };
  }

  private knownVersion(resumeToken: unknown): number | undefined {
    if (typeof resumeToken !== 'string') return undefined;
    const [epoch, version] = Buffer.from(resumeToken, 'base64').toString().split(' ', 2);
    return epoch === this.live.epoch && Number.isSafeInteger(Number(version)) ? Number(version) : undefined;
  }
}
