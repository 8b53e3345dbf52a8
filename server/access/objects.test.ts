import { expect, test } from 'vitest';
import type { Find } from './caller';
import { mayReadObjectData, mayUpload } from './objects';
import { callerOf, everybody, find, look } from './testWorld';

const video = '900__900__10000__1770000000000_gone';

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

test('names that can be guessed are told only to those who work where the object lies', () => {
  const readers = (name: string, place = '') =>
    everybody
      .filter((who) => {
        const drawing = (folderId: string) => (folderId === place ? `["${name}"]` : '');
        return mayReadObjectData(callerOf(who), { name, uploader: 'owner', look, find, drawing });
      })
      .join(' ');
  expect(readers(`THUMBNAIL_VIDEO_400__400__5000__${uuid}`)).toBe('owner member invited stranger guest');
  expect(readers('default_background')).toBe('owner member invited stranger');
  expect(readers('900__900__10000__1770000000000_owner')).toBe('owner');
  expect(readers('1770000000000_owner', 'private')).toBe('owner member');
});

test('a video stays with the members when its maker leaves, but nobody gets one by naming it themselves', () => {
  const pinnedBy = (userId: string): Find => {
    return (collection, field, value) =>
      collection === 'goals/private/images' && (!field || value === userId)
        ? [{ userId, url: `/o/THUMBNAIL_${video}` }]
        : find(collection, field, value);
  };
  const mayRead = (who: string, by: string) =>
    mayReadObjectData(callerOf(who), { name: video, uploader: 'gone', look, find: pinnedBy(by), drawing: () => '' });
  expect(['member', 'stranger'].map((who) => mayRead(who, 'gone'))).toEqual([true, false]);
  expect(mayRead('member', 'member')).toBe(false);
});
