import { expect } from 'vitest';
import {
  askTree,
  backend,
  call,
  commit,
  headers,
  makeFolder,
  me,
  moveOn,
  nobodyWaitsWhile,
  numbers,
  signUp,
  write,
} from '../testing/heavyRequests';

/** Gives its address. */
async function upload(idToken: string, bytes = Buffer.from('Hi')): Promise<string> {
  const address = `${backend.url}/v0/b/norim-local/o`;
  const name = `${Date.now()}_eve`;
  const kind = { 'content-type': 'multipart/related; boundary=b', 'x-goog-upload-protocol': 'multipart' };
  const body = Buffer.concat([Buffer.from('--b\r\n\r\n{}\r\n--b\r\n\r\n'), bytes, Buffer.from('\r\n--b--')]);
  const stored = await fetch(`${address}?name=${name}`, {
    method: 'POST',
    headers: { ...kind, authorization: `Bearer ${idToken}` },
    body,
  });
  expect(stored.status).toBe(200);
  return `${address}/${name}`;
}

let areDrawn = false;

/**
 * Its name is made as in early versions: it is shown to those who work where it lies. The boards are stored at the first
 * try alone, as a busy machine takes longer for one of them than for the search.
 */
async function askForOldFile(): Promise<number> {
  const file = await upload((await signUp(`eve${Date.now()}@norim.test`, 'secret1')).idToken);
  for (const n of areDrawn ? [] : numbers(12)) {
    moveOn();
    await makeFolder(`drawn${n}`);
    expect(await askTree(headers, ['p', `/drawn${n}/board/text`, 'x'.repeat(9_900_000)])).toBe(1);
  }
  areDrawn = true;
  return (await fetch(file, { headers })).status;
}

/** Whether others still show the person's files is looked for in all that everybody has stored. */
async function deleteFullAccount(): Promise<number> {
  const { localId, idToken } = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  await upload(idToken);
  const links = write(`users/${me()}/focus_history/links`, { unknown: '/o/a'.repeat(475_000) });
  expect(await commit([links])).toBe(200);
  const places = numbers(4).map((n) => `/${me()}/todays_focus/links${n}`);
  await askTree(headers, ...places.map((place): [string, string, string] => ['p', place, '/o/a'.repeat(1_500_000)]));
  const leaves = Object.fromEntries(numbers(20_000).map((n) => [`n${n}`, n]));
  const days = numbers(15).map((n): [string, string, object] => ['p', `/${localId}/todays_focus/day${n}`, leaves]);
  expect(await askTree({ authorization: `Bearer ${idToken}` }, ...days)).toBe(days.length);
  const { status } = await call('/identitytoolkit.googleapis.com/v1/accounts:delete', { idToken });
  await askTree(headers, ...places.map((place): [string, string, null] => ['p', place, null]));
  return status;
}

/** A camera's table begins there again and again, and says that it has two hundred entries. */
async function uploadCrowdedNotes(): Promise<number> {
  const { idToken } = await signUp(`eve${Date.now()}@norim.test`, 'secret1');
  const words = Buffer.from(
    `${'II*\0\x08\0\0\0\xc8\0'.repeat(10)}${'location'.repeat(10)}${'+1.1+1.1'.repeat(100)}`,
    'latin1',
  );
  const size = Buffer.alloc(4);
  size.writeUInt32BE(words.length);
  const note = Buffer.concat([size, Buffer.from('tEXt'), words, Buffer.alloc(4)]);
  const picture = Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...numbers(4000).map(() => note)]);
  return (await fetch(await upload(idToken, picture), { headers: { authorization: `Bearer ${idToken}` } })).status;
}

nobodyWaitsWhile([
  ['sends a picture with thousands of notes that seem to tell places', 200, uploadCrowdedNotes],
  ['asks for an old file and has the largest whiteboards', 403, askForOldFile],
  ['deletes an account with very much in it', 200, deleteFullAccount],
]);
