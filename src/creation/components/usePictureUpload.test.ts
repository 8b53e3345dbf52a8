import { renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { PhotoPickerHandle } from '@/media/components/photoPicker/PhotoPicker';
import type { PickedImages } from '@/media/rules/picks';
import { usePictureUpload } from './usePictureUpload';

const picked: PickedImages = { selectedImages: ['https://a.test/1.png|Hut'], splitter: '|' };
const stored = [{ url: 'https://a.test/1.png', caption: 'Hut' }];

const fails = () => Promise.reject(new Error('No room'));
const works = () => Promise.resolve(picked);
const hangs = () => new Promise<PickedImages>(() => {});

afterEach(() => void vi.useRealTimers());

test.each([
  ['stored meanwhile', [works], stored],
  ['stored at the second try', [fails, works], stored],
  ['left out after two tries', [fails, fails, works], null],
  ['left out when it takes too long', [hangs], null],
] as const)('pictures are %s', async (_, tries, result) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  const upload = vi.fn<() => Promise<PickedImages>>();
  for (const each of tries) upload.mockImplementationOnce(each);
  const picker: PhotoPickerHandle = { downloadAllLocalAssets: upload, onRefresh: () => {} };
  const { start, finish } = renderHook(() => usePictureUpload({ current: picker })).result.current;
  start();
  const finished = finish();
  await vi.runAllTimersAsync();
  expect(await finished).toEqual(result);
});
