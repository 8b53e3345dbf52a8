import { requestBackend } from './backendCalls';
import { firebaseConfig } from './firebaseConfig';
import { readable } from './readable';
import { answerParts } from './rules/answerParts';

/** A field as documents have it on their way: `{ integerValue: '3' }`. */
type SentValue = Record<string, unknown>;
type SentFields = Record<string, SentValue>;

interface SentEntry {
  document?: { name: string; fields?: SentFields };
}

const HOSTED = 'https://firestore.googleapis.com';
/** Some hundred records, which a slow phone reads within a frame. In between the page answers people. */
const LETTERS_AT_ONCE = 200_000;

/**
 * All documents of a collection, or those with one value in a field, as they stand at one moment. The documents' client
 * would sort them, keep them and compare each with all others, which holds a page up for a second with a thousand of
 * them. Rejects without a connection.
 */
export async function readCollection<T extends object>(
  path: string,
  only?: { field: keyof T & string; is: boolean },
): Promise<(T & { id: string })[]> {
  const parts = path.split('/');
  const collectionId = parts.pop();
  const where = only && {
    fieldFilter: { field: { fieldPath: only.field }, op: 'EQUAL', value: { booleanValue: only.is } },
  };
  const { backend = HOSTED, projectId } = firebaseConfig(false);
  const parent = ['documents', ...parts.map(encodeURIComponent)].join('/');
  const response = await requestBackend(`${backend}/v1/projects/${projectId}/databases/(default)/${parent}:runQuery`, {
    structuredQuery: { from: [{ collectionId }], where },
  });
  if (!response.ok) throw Object.assign(new Error(`Reading ${collectionId} was refused`), { status: response.status });
  const records: (T & { id: string })[] = [];
  for (const part of answerParts(await response.text(), LETTERS_AT_ONCE)) {
    if (records.length) await new Promise((others) => setTimeout(others));
    for (const { document } of JSON.parse(part) as SentEntry[]) {
      if (!document) continue;
      const id = document.name.slice(document.name.lastIndexOf('/') + 1);
      const record = readable(plainFields(document.fields) as T, `${path}/${id}`);
      if (record) records.push(Object.assign(record, { id }));
    }
  }
  return records;
}

function plainFields(fields: SentFields = {}): object {
  const plain: Record<string, unknown> = {};
  for (const name in fields) plain[name] = plainValue(fields[name] as SentValue);
  return plain;
}

function plainValue(value: SentValue): unknown {
  for (const kind in value) {
    const held = value[kind];
    if (kind === 'integerValue' || kind === 'doubleValue') return Number(held);
    if (kind === 'arrayValue') return ((held as { values?: SentValue[] }).values ?? []).map(plainValue);
    if (kind === 'mapValue') return plainFields((held as { fields?: SentFields }).fields);
    if (kind === 'timestampValue') return new Date(held as string);
    return held;
  }
  return null;
}
