/*
 * Answers calls that read documents by name, commit writes, or run queries and aggregations.
 * `answerRest` takes the address apart, waits in the caller's line, reads the body and hands all
 * of it to one method as a `Request`. The reading methods ask `readerFor` what the caller may see,
 * and long work runs in slices. The `held` result lives from the caller's turn until the answer is
 * written, and is then let go whatever happened. Errors from the methods end in the catch of
 * `answerRest`, which answers them as JSON.
 */
import type { Caller } from '../access/caller';
import type { Backend } from '../Backend';
import { answerJson, type Call, countWaiting, holdFor, isReadAhead, readBody } from '../http';
import { inLine } from '../inLine';
import { JsonAnswer } from '../JsonAnswer';
import { lineOf } from '../limits';
import { customerOf } from '../networks';
import { type Aggregation, aggregate } from '../store/aggregate';
import { invalid, refusedRead } from '../store/DocumentError';
import { parseFieldPath } from '../store/fieldPaths';
import type { HeldResult } from '../store/HeldResult';
import { placeOf } from '../store/listenerPlaces';
import { compileQuery } from '../store/queries';
import { findFor, type Reader } from '../store/reading';
import type { StoredDocument } from '../store/StoredDocument';
import { inSlices, type Sliced } from '../store/slices';
import { formatVersion, type Value } from '../store/values';
import { untilRead } from '../systemRoom';
import { asJson, asList, type Json, type Names, parseQuery, parseWrites, toFailure } from './firestoreForms';
import { readerFor } from './firestoreReader';
import { readMessage } from './postedMessages';
import { commit, committedJson, readAhead } from './WriteStream';

interface Request extends Pick<Backend, 'database' | 'documents' | 'now'> {
  names: Names;
  caller: Caller;
  /** A write may wait for its turn, and its sender's session end meanwhile. */
  callerNow: () => Caller;
  /** Full name of what the address points at. */
  parent: string;
  /**
   * Known to be an object, but no more: its fields are still as the client sent them.
   */
  body: Json;
  /**
   * Belongs to `answerRest`, which lets it go. The methods use it but must not release it.
   */
  held: HeldResult;
}

/** JSON text, or that of each item of a list. */
type Answer = string | Iterable<string>;

const MOST_BYTES = 4 * 1024 * 1024;
const MOST_DOCUMENTS = 1000;
/**
 * Letters of several documents. Hundreds of members read together what somebody names in their folder: each would wait there for all
 * of it, and for one another.
 */
const MOST_TOGETHER = 5_000_000;
/** To read them takes no longer than to wait for others. */
const FEW = 10;
/**
 * Each aggregation goes through the found documents once more.
 */
const MOST_AGGREGATIONS = 5;

/**
 * The keys are what stands after the colon of an address. `commit` leads to `commitAll`, since the
 * imported function already has the shorter name.
 */
const methods: Record<string, (request: Request) => Promise<Answer>> = {
  batchGet,
  commit: commitAll,
  runQuery,
  runAggregationQuery,
};

/** Calls such as "POST /v1/projects/p/databases/(default)/documents:commit". */
export async function answerRest(
  call: Call,
  { accounts, database, documents, now }: Pick<Backend, 'accounts' | 'database' | 'documents' | 'now'>,
  names: Names,
  callerNow: () => Caller,
): Promise<void> {
  const { response } = call;
  try {
    const { parent, method } = parseAddress(call.path);
    // Without `hasOwn` a method called "toString" would be found on the object's prototype.
    const serve = Object.hasOwn(methods, method) ? methods[method] : undefined;
    if (call.method !== 'POST' || !serve) throw invalid('There is no such call');
    // Everything but a commit counts as a read. A new method that writes must be excepted here
    // too, or it would be dropped when its sender hangs up while waiting.
    const isRead = serve !== commitAll;
    // All who are signed out in a network stand in one line, and wait for nobody there who sends slowly,
    const early = callerNow() && !isReadAhead(call.request) ? null : await readBody(call.request, MOST_BYTES);
    if (!early) countWaiting(call);
    const uid = callerNow()?.uid;
    await inLine(`documents ${uid ? lineOf({ accounts }, uid) : customerOf(call.request)}`, async () => {
      // nor for those who have hung up.
      if ((!callerNow() || isRead) && response.destroyed) return;
      const sent = early ?? (await readBody(call.request, MOST_BYTES));
      const caller = callerNow();
      const demandSession = caller ? accounts.writerOf(caller.uid).demandSession : undefined;
      const held = holdFor(call.request, { demandSession, isRead });
      try {
        // An empty body counts as {}, so the method itself decides what is lacking.
        const body = asJson(await readMessage(`${sent}` || '{}', held), 'The body');
        const answer = await serve({
          database,
          documents,
          now,
          names,
          caller,
          callerNow,
          parent,
          body,
          held,
        });
        // The reply is begun only after this and after `serve`, so what fails up to here can still
        // be answered with its own status.
        await untilRead(call.request, held.letters);
        const reply = new JsonAnswer(response, 200);
        // A text is complete already. Of a query's result the text is made only while it is sent,
        // document by document.
        if (typeof answer === 'string') reply.end(answer);
        else await inSlices(reply.endWith(listOf(answer)), held.asker);
      } finally {
        held.letGo();
      }
    });
  } catch (error) {
    const { error: failure } = toFailure(error);
    // The status has gone out by then, and an error added to half a list would not be JSON.
    // Cutting the connection shows the client that the answer is incomplete.
    if (response.headersSent) response.destroy();
    else answerJson(response, failure.code, { error: failure });
  }
}

/**
 * The comma goes before each item but the first: a and b give "[", "a", ",b", "]", and no items
 * give "[" and "]".
 */
function* listOf(items: Iterable<string>): Iterable<string> {
  yield '[';
  let before = '';
  for (const item of items) {
    yield before + item;
    before = ',';
  }
  yield ']';
}

/** Ids may hold a colon or a slash, percent-encoded: so it is taken apart before it is decoded. */
function parseAddress(path: string): { parent: string; method: string } {
  const colon = path.lastIndexOf(':');
  const parts = path.slice('/v1/'.length, colon).split('/').map(decoded);
  // A decoded slash would look like one more level once the parts are joined: "a%2Fb" would become
  // two parts. A missing colon is noticed only here, but nothing has used the parts yet.
  if (colon < 0 || parts.some((part) => part.includes('/'))) throw invalid('Malformed address');
  return { parent: parts.join('/'), method: path.slice(colon + 1) };
}

function decoded(part: string): string {
  try {
    // Throws on broken encoding such as "%zz". Unless caught here, a client's mistake would be
    // noted as a fault of the server.
    return decodeURIComponent(part);
  } catch {
    throw invalid('Malformed address');
  }
}

async function batchGet(request: Request): Promise<Answer> {
  const { documents, names, parent, body } = request;
  if (parent !== names.root) throw invalid('There is no such database here');
  const wanted = asList(body.documents, 'Documents');
  if (wanted.length > MOST_DOCUMENTS) throw invalid(`At most ${MOST_DOCUMENTS} documents are read at once`);
  const readTime = formatVersion(documents.version);
  const read = () => readAll(request, wanted);
  // Longer lists are read through `findInCrowd`, under the path of their first document; there is
  // one, since more than ten are wanted.
  const found = await (wanted.length > FEW
    ? request.held.findInCrowd(names.documentPath(wanted[0]), read)
    : request.held.find(read));
  // `found` has an entry for each wanted name, in the same order, with null where there is no
  // document. So `i` leads back to the name as it was sent.
  return found.map((document, i) =>
    document
      ? `{"found":${names.documentJson(document)},"readTime":"${readTime}"}`
      : JSON.stringify({ missing: wanted[i], readTime }),
  );
}

function* readAll({ documents, names, caller, held }: Request, wanted: unknown[]): Sliced<(StoredDocument | null)[]> {
  const reader = readerFor(caller, documents);
  const found: (StoredDocument | null)[] = [];
  let letters = 0;
  for (const name of wanted) {
    const path = names.documentPath(name);
    held.lookAt(path);
    const document = documents.get(path);
    // The rule is asked for missing documents too, with null as their data, so whoever may not
    // read there does not learn that nothing is there. One refused name refuses the whole call.
    if (!reader.mayRead(path, document?.plain ?? null, documents.look)) throw refusedRead();
    // Of people others see little, however much these have stored.
    const shown = document && reader.show(document);
    found.push(shown);
    // Counts what is shown, not what is stored. A document asked for alone passes whatever its
    // size.
    letters += shown?.text.length ?? 0;
    if (letters > MOST_TOGETHER && wanted.length > 1) throw invalid('Together they are too large. Ask for fewer');
    yield letters;
  }
  return found;
}

async function commitAll({ database, documents, now, names, callerNow, parent, body, held }: Request): Promise<string> {
  if (parent !== names.root) throw invalid('There is no such database here');
  const writes = await inSlices(parseWrites(body.writes, names), held.asker);
  await inSlices(readAhead({ documents }, callerNow(), writes), held.asker);
  // The caller is asked for again inside, when the turn to write has come: the session may have
  // ended since the writes were read ahead.
  const committed = await database.writeSoon(() => commit({ documents, now }, callerNow(), writes), held.asker);
  return JSON.stringify(committedJson(committed));
}

async function runQuery(request: Request): Promise<Answer> {
  const { documents, names, body } = request;
  const found = await find(request, body.structuredQuery);
  const readTime = formatVersion(documents.version);
  // An empty result still gives one item, because the read time has no other place to stand.
  return found.length ? foundJson(names, found, readTime) : JSON.stringify([{ readTime }]);
}

function* foundJson(names: Names, documents: StoredDocument[], readTime: string): Iterable<string> {
  for (const document of documents) yield `{"document":${names.documentJson(document)},"readTime":"${readTime}"}`;
}

async function runAggregationQuery(request: Request): Promise<string> {
  const query = asJson(request.body.structuredAggregationQuery, 'A query');
  const wanted = asList(query.aggregations, 'Aggregations');
  if (wanted.length > MOST_AGGREGATIONS) throw invalid('The query has too many aggregations');
  // Parsed before the query runs, so a malformed aggregation costs no search.
  const aggregations = wanted.map(parseAggregation);
  // `find` returns documents as the caller is shown them, so counts and sums are made of these and
  // not of what is stored.
  const found = await find(request, query.structuredQuery);
  const aggregateFields: Record<string, Value> = {};
  for (const each of aggregations)
    aggregateFields[each.alias] = await inSlices(aggregate(found, each), request.held.asker);
  return JSON.stringify([{ result: { aggregateFields }, readTime: formatVersion(request.documents.version) }]);
}

async function find({ documents, names, caller, parent, held }: Request, structuredQuery: unknown) {
  const query = compileQuery(parseQuery(parent, structuredQuery, names));
  const reader = readerFor(caller, documents);
  held.lookAt(placeOf(query));
  const found = await held.find(() => findFor(reader, documents, query));
  // Nothing found is an empty list, which counts as true; only a refused query ends here.
  if (!found) throw refusedRead();
  return inSlices(shownTo(reader, found), held.asker);
}

function* shownTo(reader: Reader, found: StoredDocument[]): Sliced<StoredDocument[]> {
  const shown: StoredDocument[] = [];
  for (const document of found) {
    shown.push(reader.show(document));
    yield;
  }
  return shown;
}

function parseAggregation(input: unknown, index: number): Aggregation & { alias: string } {
  const json = asJson(input, 'An aggregation');
  // Without a name of its own the first aggregation is called "field_1", the second "field_2".
  const alias = typeof json.alias === 'string' ? json.alias : `field_${index + 1}`;
  if (json.count !== undefined) return { alias, kind: 'count' };
  for (const kind of ['sum', 'avg'] as const) {
    // Expects {sum: {field: {fieldPath: "price"}}}. Where the kind is absent, `path` is not a text
    // and the loop goes on to the next.
    const path = json[kind] && asJson(asJson(json[kind], kind).field, 'A field').fieldPath;
    if (typeof path === 'string') return { alias, kind, field: parseFieldPath(path) };
  }
  throw invalid('Unknown aggregation');
}
