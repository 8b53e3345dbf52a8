import { expect, test } from 'vitest';
import { mayReadObjectData, mayUpload } from './objects';
import { callerOf } from './testWorld';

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

test('signed out one finds only what can’t be guessed', () => {
  expect(mayReadObjectData(null, `THUMBNAIL_VIDEO_400__400__5000__${uuid}`)).toBe(true);
  expect(mayReadObjectData(null, '1770000000000_member')).toBe(false);
  expect(mayReadObjectData(callerOf('member'), '1770000000000_owner')).toBe(true);
});
