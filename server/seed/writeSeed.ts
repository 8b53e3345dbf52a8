import { readdir, readFile } from 'node:fs/promises';
import { extname, join, parse } from 'node:path';
import { DAY } from '@/dates/rules/days';
import type { Backend } from '../Backend';
import { compileQuery } from '../store/queries';
import { catalogue } from './catalogue';
import { community, people } from './community';
import { goalTemplates } from './goalTemplates';
import { habitTemplates } from './habitTemplates';
import { projectTemplates } from './projectTemplates';
import type { Documents, Seed } from './Seed';

const FILES = join(import.meta.dirname, 'assets');
const TYPES: Record<string, string> = { '.webp': 'image/webp', '.mp3': 'audio/mpeg' };
/** The app builds the addresses of pictures that it needs by name, so these files share one open token. */
const TOKEN = 'open';
/** Names that the app knows, and what lies behind them. */
const NAMED = {
  default_background: 'background_dawn',
  preset_goal_1: 'picture_mountains',
  preset_goal_2: 'picture_balloon',
  preset_goal_3: 'picture_books',
};

/** Fills an empty database, so that a new Norim has templates, pictures and some company. */
export async function writeSeed(backend: Backend): Promise<void> {
  const { settings, documents, data, now } = backend;
  if (settings.seed === 'none' || documents.get('ADMIN/TEMPLATES_ADMINS') || hasPeople(backend)) return;

  const files = await storeFiles(backend);
  const uids = await openAccounts(backend);
  const seed: Seed = {
    now: now(),
    templateAdmins: settings.templateAdmins,
    uidOf: (name) => uids.get(name) ?? 'norim',
    file(name) {
      const address = files.get(name);
      if (!address) throw new Error(`The seed has no file "${name}"`);
      return address;
    },
  };
  const all: Documents = {
    ...catalogue(seed),
    ...habitTemplates(seed),
    ...goalTemplates(seed),
    ...projectTemplates(seed),
    ...(settings.seed === 'all' && community(seed)),
    ...userDocuments(uids, seed),
  };
  // All at once: stopped before, it begins anew at the next start.
  await data.change(async (change) => {
    for (const [path, fields] of Object.entries(all)) change.set(path, fields);
  });
}

const hasPeople = ({ documents }: Backend) =>
  documents.find(compileQuery({ parent: '', collection: 'users', limit: 1 })).length > 0;

/** Gives their addresses by name. */
async function storeFiles({ objects }: Backend): Promise<Map<string, string>> {
  const store = async (name: string, file: string) => {
    const facts = { name, type: TYPES[extname(file)] ?? '', cache: 'public, max-age=86400' };
    return [
      name,
      objects.address(await objects.put(facts, '', await readFile(join(FILES, file)), { token: TOKEN })),
    ] as const;
  };
  const files = await readdir(FILES);
  const named = Object.entries(NAMED).map(([name, same]) => store(name, `${same}.webp`));
  return new Map(await Promise.all([...named, ...files.map((file) => store(parse(file).name, file))]));
}

/** Nobody knows their passwords: a reset mail opens them. */
async function openAccounts({ accounts, settings }: Backend): Promise<Map<string, string>> {
  const wanted: [string, string, string | undefined][] = [['norim', settings.templateAdmins[0] ?? '', 'Norim']];
  if (settings.seed === 'all')
    for (const [id, { name }] of Object.entries(people)) wanted.push([id, `${id}@norim.test`, name]);
  const uids = new Map<string, string>();
  for (const [id, email, name] of wanted) {
    const account = email ? ((await accounts.create({ email, name })) ?? accounts.find(email)) : null;
    if (account) uids.set(id, account.uid);
  }
  return uids;
}

function userDocuments(uids: Map<string, string>, { file, now }: Seed): Documents {
  const documents: Documents = {};
  for (const [i, [id, uid]] of [...uids].entries()) {
    const person = people[id];
    documents[`users/${uid}`] = {
      firebaseUID: uid,
      profilePic: file(`person_${id}`),
      dateJoined: now - 60 * DAY,
      lastActiveTime: now - i * 3_600_000,
      ...(person
        ? { ...person, todaysTotalPoints: 0, lastUpdatedPoints: now - i * 3_600_000 }
        : { name: 'Norim', aboutMe: 'The people behind Norim', isNorim: true, totalPoints: 0 }),
    };
  }
  return documents;
}
