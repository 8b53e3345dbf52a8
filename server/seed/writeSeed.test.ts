import { expect, test } from 'vitest';
import { startBackend } from '../app';
import { readSettings } from '../settings';
import { toPlain } from '../store/values';
import { temporaryFolder } from '../testing/temporaryFolder';

/** All web addresses in a document, also within texts of JSON. */
const addressesIn = (value: unknown) => JSON.stringify(value).match(/https?:\/\/[^"\\]+/g) ?? [];

test('a new Norim has what its screens need, once, and every picture is there', async () => {
  const folder = temporaryFolder();
  const start = () => startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: '0' }));
  let server = await start();
  const find = async (collection: string) => server.backend.data.find({ collection });
  const least = {
    board_backgrounds: 8,
    APP_BGS: 4,
    routine_BGS: 3,
    music: 3,
    categories: 6,
    goalTypes: 6,
    postTypes: 1,
    routine_categories: 8,
    routine_templates: 40,
    goal_templates: 10,
    project_templates: 6,
    users: 6,
    goals: 4,
    posts: 8,
    challenges: 1,
  };
  const addresses = new Set<string>();
  for (const [collection, count] of Object.entries(least)) {
    const found = await find(collection);
    expect(found.length, collection).toBeGreaterThanOrEqual(count);
    for (const address of addressesIn(found.map(({ data }) => data))) addresses.add(address);
  }
  for (const name of ['default_background', 'preset_goal_1', 'preset_goal_2', 'preset_goal_3'])
    addresses.add(`${server.url}/v0/b/norim-local/o/${name}?alt=media&token=open`);
  for (const address of addresses) expect((await fetch(address, { method: 'HEAD' })).status, address).toBe(200);

  const categories = new Set((await find('routine_categories')).map(({ id }) => id));
  for (const { data } of await find('routine_templates'))
    expect((data.categoryIds as string[]).every((id) => categories.has(id))).toBe(true);

  // Whoever joins all example folders has all that lies in them.
  const folders = await find('goals');
  for (const kind of ['task', 'routine', 'diary']) {
    const items = (await Promise.all(folders.map(({ path }) => find(`${path}/${kind}`)))).flat();
    expect(new Set(items.map(({ id }) => id)).size, kind).toBe(items.length);
  }

  // What people delete stays deleted.
  await server.backend.data.change(async (change) => change.remove('posts/welcome'));
  await server.close();
  server = await start();
  expect(server.backend.documents.get('posts/welcome')).toBeNull();
  const admin = server.backend.documents.get('ADMIN/TEMPLATES_ADMINS');
  expect(admin && toPlain(admin.fields)).toMatchObject({ emails: ['admin@norim.test'] });
  await server.close();
});
