import { Agent, request } from 'node:http';

const database = 'projects/norim-local/databases/(default)';
const root = `${database}/documents`;
/** Lets go of idle connections before the backend does, or a request might meet its goodbye. */
const agent = new Agent({ keepAlive: true, timeout: 3000 });

export interface Entry {
  id: string;
  number: number;
  /** Adds these numbers to the entry's list. */
  added?: number[];
}

type Test = keyof typeof OPERATORS;

type Condition = readonly [field: string, test: Test, value: string | number | boolean];

export interface Question {
  /** "goals/g1/task", or the last part alone with `isGroup`. */
  collection: string;
  isGroup?: boolean;
  where?: readonly Condition[];
  orderBy?: readonly [field: string, direction: 'asc' | 'desc'];
  limit?: number;
}

/** Speaks to the backend with as little work of its own as possible: the client library takes longer than the answer. */
export class PlainClient {
  private readonly home: string;

  constructor(
    private readonly url: string,
    readonly uid: string,
    private readonly token: string,
  ) {
    this.home = `${root}/users/${uid}`;
  }

  write(entries: Entry[]): Promise<string> {
    return this.post(`/v1/${root}:commit`, JSON.stringify({ writes: entries.map((entry) => this.toWrite(entry)) }));
  }

  read(id: string): Promise<string> {
    return this.post(`/v1/${root}:batchGet`, JSON.stringify({ documents: [`${this.home}/agenda/${id}`] }));
  }

  /** The first ten by number, of all or of one kind. */
  firstTen(kind?: number): Promise<string> {
    const where = kind === undefined ? [] : [['kind', '==', kind] as const];
    return this.find({ collection: `users/${this.uid}/agenda`, where, orderBy: ['number', 'asc'], limit: 10 });
  }

  find({ collection, isGroup, where = [], orderBy, limit }: Question): Promise<string> {
    const slash = collection.lastIndexOf('/');
    const structuredQuery = {
      from: [{ collectionId: collection.slice(slash + 1), allDescendants: isGroup }],
      where: where.length ? { compositeFilter: { op: 'AND', filters: where.map(toFilter) } } : undefined,
      orderBy: orderBy && [
        { field: { fieldPath: orderBy[0] }, direction: orderBy[1] === 'desc' ? 'DESCENDING' : 'ASCENDING' },
      ],
      limit,
    };
    const parent = slash < 0 ? root : `${root}/${collection.slice(0, slash)}`;
    return this.post(`/v1/${parent}:runQuery`, JSON.stringify({ structuredQuery }));
  }

  /** Listens to the same entries `count` times; `hear` gets each piece of the answer as it comes. */
  async listen(
    count: number,
    hear: (text: string) => void,
    whereOf = (i: number): Condition => ['number', '<', -i],
  ): Promise<void> {
    const channel = '/google.firestore.v1.Firestore/Listen/channel?VER=8';
    const form = new URLSearchParams({
      count: String(count),
      ofs: '0',
      headers: `Authorization: Bearer ${this.token}`,
    });
    for (let i = 0; i < count; i++) {
      const structuredQuery = { from: [{ collectionId: 'agenda' }], where: toFilter(whereOf(i)) };
      const addTarget = { targetId: i + 1, query: { parent: this.home, structuredQuery } };
      form.set(`req${i}___data__`, JSON.stringify({ database, addTarget }));
    }
    const id = /"c","([^"]+)"/.exec(await this.post(`${channel}&RID=1`, form.toString()))?.[1];
    let isStarted = () => {};
    const started = new Promise<void>((done) => {
      isStarted = done;
    });
    let current = 0;
    /** A word may come in two pieces. */
    let beginning = '';
    let last = 0;
    // The backend ends before its listeners do.
    const ignore = () => {};
    const connect = () =>
      request(`${this.url}${channel}&SID=${id}&RID=rpc&TYPE=xmlhttp&AID=${last}`, { agent }, (answer) => {
        answer.setEncoding('latin1').on('error', ignore);
        answer.on('data', (text: string) => {
          for (const [, number] of text.matchAll(/\[(\d+),\[/g)) last = Number(number);
          current += (beginning + text).split('"CURRENT"').length - 1;
          beginning = text.slice(1 - '"CURRENT"'.length);
          if (current >= count) isStarted();
          hear(text);
        });
        answer.on('end', () => answer.statusCode === 200 && connect());
      })
        .on('error', ignore)
        .end();
    connect();
    return started;
  }

  private toWrite({ id, number, added }: Entry) {
    const fields = { kind: toNumber(number % 10), number: toNumber(number), notes: { stringValue: 'To remember' } };
    const update = { name: `${this.home}/agenda/${id}`, fields };
    const appendMissingElements = { values: added?.map(toNumber) };
    return { update, ...(added && { updateTransforms: [{ fieldPath: 'list', appendMissingElements }] }) };
  }

  private post(path: string, body: string): Promise<string> {
    const headers = { authorization: `Bearer ${this.token}`, 'content-length': Buffer.byteLength(body) };
    return new Promise((done, fail) => {
      request(this.url + path, { agent, method: 'POST', headers }, (answer) => {
        let text = '';
        answer.setEncoding('utf8').on('data', (part) => {
          text += part;
        });
        answer.on('end', () => (answer.statusCode === 200 ? done(text) : fail(new Error(text))));
      })
        .on('error', fail)
        .end(body);
    });
  }
}

const toNumber = (number: number) => ({ integerValue: String(number) });

const OPERATORS = {
  '==': 'EQUAL',
  '<': 'LESS_THAN',
  '<=': 'LESS_THAN_OR_EQUAL',
  '>': 'GREATER_THAN',
  'array-contains': 'ARRAY_CONTAINS',
};

const toFilter = ([fieldPath, test, value]: Condition) => ({
  fieldFilter: { field: { fieldPath }, op: OPERATORS[test], value: toValue(value) },
});

const toValue = (value: string | number | boolean) => {
  if (typeof value === 'number') return toNumber(value);
  return typeof value === 'string' ? { stringValue: value } : { booleanValue: value };
};
