/*
 * Checks who may store an object under a name and who may read it. Uploads run through a table,
 * each row tried signed in and signed out; reading asks for everybody in turn and compares the
 * list of those let in.
 */
import { expect, test } from 'vitest';
import { mayReadObjectData, mayUpload } from './objects';
import { callerOf, everybody } from './testWorld';

const uuid = '0f8fad5b-d9cb-469f-a165-70867728950e';

test.each([
  ['a new picture', `800__800__${uuid}`, null, true],
  ['one’s own again', `800__800__${uuid}`, 'member', true],
  ['another’s', `800__800__${uuid}`, 'owner', false],
  ['a path', '../norim.db', null, false],
  ['a name in a folder', 'a/b', null, false],
  ['no name', '', null, false],
])('uploading %s', (_, name, uploader, may) => {
  expect(mayUpload(callerOf('member'), name, uploader)).toBe(may);
  expect(mayUpload(null, name, uploader)).toBe(false);
});

test('names that can be guessed are told only to those who work where the object lies', async () => {
  const readers = async (name: string) => {
    const isShownTo = async (uid: string) => uid === 'member';
    const mayRead = (who: string) => mayReadObjectData(callerOf(who), { name, uploader: 'owner', isShownTo });
    const answers = await Promise.all(everybody.map(mayRead));
    return everybody.filter((_, at) => answers[at]).join(' ');
  };
  // Three numbers before the id make it a video, let through before the caller is looked at: even
  // the guest reads it.
  expect(await readers(`THUMBNAIL_VIDEO_400__400__5000__${uuid}`)).toBe('owner member invited stranger guest');
  expect(await readers('default_background')).toBe('owner member invited stranger');
  expect(await readers('900__900__10000__1770000000000_owner')).toBe('owner member');
  expect(await readers('1770000000000_owner')).toBe('owner member');
  // With two numbers it is no video but guessable: the owner passes as uploader, the member by
  // isShownTo.
  expect(await readers(`800__800__${uuid}`)).toBe('owner member');
  expect(await readers(uuid)).toBe('owner member');
});
