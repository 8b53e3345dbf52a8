import type { Plain } from '../access/caller';
import { startBackend } from '../app';
import { readSettings } from '../settings';
import { temporaryFolder } from './temporaryFolder';

export type Planner = Awaited<ReturnType<typeof startPlanner>>;
export type Person = Awaited<ReturnType<Planner['signUp']>>;

/** A backend on a free port, with people who ask it over HTTP. `clock.now` is its time. */
export async function startPlanner(now: number, environment: Record<string, string> = {}) {
  const clock = { now };
  const folder = temporaryFolder();
  const settings = readSettings({ NORIM_DATA: folder, NORIM_PORT: '0', NORIM_SEED: 'none', ...environment });
  const { backend, url, close } = await startBackend(settings, () => clock.now);

  /** A text goes out as it is: JSON that no client could write. */
  async function send(path: string, body?: object | string, token?: string) {
    const reply = await fetch(url + path, {
      method: body ? 'POST' : 'GET',
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body: typeof body === 'object' ? JSON.stringify(body) : body,
    });
    const answer = await reply.json();
    if (!reply.ok) throw new Error(`${reply.status}`);
    // biome-ignore lint/suspicious/noExplicitAny: tests look into replies of every form
    return answer as any;
  }

  return {
    clock,
    data: backend.data,
    database: backend.database,
    limits: backend.limits,
    /** Their address is theirs from now on. */
    prove: (uid: string) => backend.accounts.change(uid, { isVerified: true }),
    close,
    send,
    /** Null removes a document. */
    write: (documents: Record<string, Plain | null>) =>
      backend.data.change(async (change) => {
        for (const [path, fields] of Object.entries(documents))
          if (fields) change.set(path, fields);
          else change.remove(path);
      }),
    async signUp(name: string) {
      const account = { email: `${name}@example.test`, password: 'secret1', returnSecureToken: true };
      const address = '/identitytoolkit.googleapis.com/v1/accounts:signUp?key=local';
      const { localId: uid, idToken } = await send(address, account);
      return {
        uid: uid as string,
        /** A function by its name, or a service by its path. */
        ask: (name: string, request: object | string) =>
          send(name.startsWith('/') ? name : `/norim-local/us-central1/${name}`, request, idToken),
        get: (name: string, query: Record<string, string>) => {
          const path = name.startsWith('/') ? name : `/norim-local/us-central1/${name}`;
          return send(`${path}?${new URLSearchParams(query)}`, undefined, idToken);
        },
      };
    },
  };
}

/** A folder as it stands after somebody made it and others accepted an invitation. */
export function folderOf(id: string, [owner = '', ...members]: string[], more: Plain = {}): Record<string, Plain> {
  const entry = (uid: string) => ({
    goalId: id,
    userId: owner,
    type: uid === owner ? (more.access_level ?? 'PRIVATE') : 'JOINED',
    isCompleted: false,
  });
  return {
    [`goals/${id}`]: { title: id, userId: owner, access_level: 'PRIVATE', totalUsers: 1 + members.length, ...more },
    [`goals/${id}/users/${owner}`]: { status: 'OWNER' },
    [`users/${owner}/timeline/${id}`]: entry(owner),
    ...Object.fromEntries(members.map((uid) => [`goals/${id}/users/${uid}`, { status: 'ACCEPTED', invitedBy: owner }])),
    ...Object.fromEntries(members.map((uid) => [`users/${uid}/timeline/${id}`, entry(uid)])),
  };
}
