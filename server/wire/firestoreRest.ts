import type { Caller } from '../access/caller';
import type { Backend } from '../Backend';
import { type Call, readJson } from '../http';
import { Refusal } from '../Refusal';
import { type Aggregation, aggregate } from '../store/aggregate';
import { invalid } from '../store/DocumentError';
import { parseFieldPath } from '../store/fieldPaths';
import { compileQuery } from '../store/queries';
import { findFor } from '../store/reading';
import { formatVersion } from '../store/values';
import {
  asJson,
  asList,
  type Json,
  type Names,
  parseQuery,
  parseWrite,
  refusedRead,
  toFailure,
} from './firestoreForms';
import { readerFor } from './firestoreReader';
import { commit, committedJson } from './WriteStream';

interface Request extends Pick<Backend, 'documents' | 'now'> {
  names: Names;
  caller: Caller;
  /** Full name of what the address points at. */
  parent: string;
  body: Json;
}

/** Each gives the answer as JSON text. */
const methods: Record<string, (request: Request) => string> = {
  batchGet,
  commit: commitAll,
  runQuery,
  runAggregationQuery,
};

/** Calls such as "POST /v1/projects/p/databases/(default)/documents:commit". */
export async function answerRest(
  call: Call,
  { documents, now }: Pick<Backend, 'documents' | 'now'>,
  names: Names,
  callerNow: () => Caller,
): Promise<void> {
  const { response } = call;
  const answer = (status: number, text: string) =>
    response.writeHead(status, { 'content-type': 'application/json; charset=utf-8' }).end(text);
  try {
    const body = await readJson(call.request);
    const { parent, method } = parseAddress(call.path);
    if (call.method !== 'POST' || !Object.hasOwn(methods, method)) throw invalid('There is no such call');
    const request = { documents, now, names, caller: callerNow(), parent, body };
    answer(200, (methods[method] as (request: Request) => string)(request));
  } catch (error) {
    const { error: failure } = toFailure(error instanceof Refusal ? invalid(error.message) : error);
    answer(failure.code, JSON.stringify({ error: failure }));
  }
}

/** Ids may hold a colon or a slash, percent-encoded: so it is taken apart before it is decoded. */
function parseAddress(path: string): { parent: string; method: string } {
  const colon = path.lastIndexOf(':');
  const parts = path.slice('/v1/'.length, colon).split('/').map(decoded);
  if (colon < 0 || parts.some((part) => part.includes('/'))) throw invalid('Malformed address');
  return { parent: parts.join('/'), method: path.slice(colon + 1) };
}

function decoded(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    throw invalid('Malformed address');
  }
}

function batchGet({ documents, names, caller, parent, body }: Request): string {
  if (parent !== names.root) throw invalid('There is no such database here');
  const reader = readerFor(caller);
  const readTime = formatVersion(documents.version);
  const answers = asList(body.documents, 'Documents').map((name) => {
    const path = names.documentPath(name);
    const document = documents.get(path);
    if (!reader.mayRead(path, document?.plain ?? null, documents.look)) throw refusedRead();
    if (!document) return JSON.stringify({ missing: name, readTime });
    return `{"found":${names.documentJson(document)},"readTime":"${readTime}"}`;
  });
  return `[${answers}]`;
}

function commitAll({ documents, now, names, caller, parent, body }: Request): string {
  if (parent !== names.root) throw invalid('There is no such database here');
  const writes = asList(body.writes, '"writes"').map((write) => parseWrite(write, names));
  return JSON.stringify(committedJson(commit({ documents, now }, caller, writes)));
}

function runQuery(request: Request): string {
  const { documents, names, body } = request;
  const found = find(request, body.structuredQuery);
  const readTime = formatVersion(documents.version);
  if (!found.length) return JSON.stringify([{ readTime }]);
  return `[${found.map((document) => `{"document":${names.documentJson(document)},"readTime":"${readTime}"}`)}]`;
}

function runAggregationQuery(request: Request): string {
  const query = asJson(request.body.structuredAggregationQuery, 'A query');
  const aggregations = asList(query.aggregations, 'Aggregations').map(parseAggregation);
  const found = find(request, query.structuredQuery);
  const aggregateFields = Object.fromEntries(aggregations.map((each) => [each.alias, aggregate(found, each)]));
  return JSON.stringify([{ result: { aggregateFields }, readTime: formatVersion(request.documents.version) }]);
}

function find({ documents, names, caller, parent }: Request, structuredQuery: unknown) {
  const found = findFor(readerFor(caller), documents, compileQuery(parseQuery(parent, structuredQuery, names)));
  if (!found) throw refusedRead();
  return found;
}

function parseAggregation(input: unknown, index: number): Aggregation & { alias: string } {
  const json = asJson(input, 'An aggregation');
  const alias = typeof json.alias === 'string' ? json.alias : `field_${index + 1}`;
  if (json.count !== undefined) return { alias, kind: 'count' };
  for (const kind of ['sum', 'avg'] as const) {
    const path = json[kind] && asJson(asJson(json[kind], kind).field, 'A field').fieldPath;
    if (typeof path === 'string') return { alias, kind, field: parseFieldPath(path) };
  }
  throw invalid('Unknown aggregation');
}
