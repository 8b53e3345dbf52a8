import { expect, onTestFinished, test } from 'vitest';
import { newcomer, openHome } from './newcomers';
import { mailedCode, type Person, signIn } from './people';

const DOCUMENTS = 'v1/projects/norim-local/databases/(default)/documents';

/** Asks the backend as this person, with a sign-in of their own. */
async function speakAs(url: string, { email, password }: Person) {
  const post = (path: string, body: object, headers = {}) =>
    fetch(`${url}/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  const path = 'identitytoolkit.googleapis.com/v1/accounts:signInWithPassword?key=local';
  const { idToken, localId } = await (await post(path, { email, password, returnSecureToken: true })).json();
  const headers = { authorization: `Bearer ${idToken}` };
  const write = async (name: string, fields: Record<string, string>) => {
    const values = Object.entries(fields).map(([field, stringValue]) => [field, { stringValue }]);
    const document = { name: `${DOCUMENTS.slice(3)}/${name}`, fields: Object.fromEntries(values) };
    expect((await post(`${DOCUMENTS}:commit`, { writes: [{ update: document }] }, headers)).status).toBe(200);
  };
  const read = async (name: string) => {
    const documents = [`${DOCUMENTS.slice(3)}/${name}`];
    return (await post(`${DOCUMENTS}:batchGet`, { documents }, headers)).status;
  };
  return { uid: localId as string, write, read };
}

test.each(['web', 'preview'] as const)('an invited person proves their address and is let in: %s', async (build) => {
  // Phones ask for no code when somebody signs up.
  const app = await openHome('preview');
  onTestFinished(app.close);
  const { backend, person: maya } = app;
  const { url } = backend;
  const theo = await speakAs(url, newcomer('Theo Marsh', 'preview').person);
  const { uid } = await speakAs(url, maya);
  await theo.write('goals/garden', { userId: theo.uid, title: 'Garden', access_level: 'PRIVATE' });
  await theo.write(`goals/garden/users/${theo.uid}`, { status: 'OWNER' });
  await theo.write(`goals/garden/users/${uid}`, { status: 'PENDING', invitedBy: theo.uid });
  expect(await (await speakAs(url, maya)).read('goals/garden')).toBe(403);

  const { page } = build === 'web' ? await app.openAnother('web') : app;
  if (build === 'web') await signIn(page, maya);
  await page.goto(`${url}${build === 'web' ? '' : '/phone'}/gallery?sheets`);
  const prove = page.getByRole('button', { name: 'Prove my address' });
  await prove.dblclick();
  const code = page.getByPlaceholder('verification code');
  await code.fill('000000');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByText(/does not match the one we sent you/).waitFor();
  await code.fill(await mailedCode(backend, maya.email));
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByRole('button', { name: 'Proven', exact: true }).waitFor();
  expect(await (await speakAs(url, maya)).read('goals/garden')).toBe(200);
});
