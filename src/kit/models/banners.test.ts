import { afterEach, beforeEach, expect, test } from 'vitest';
import { banners } from './banners';

const show = (title: string) => banners.show({ kind: 'tile', title, description: '', duration: 3000, slideMs: 500 });
const title = () => {
  const shown = banners.get();
  return shown?.banner.kind === 'tile' ? shown.banner.title : undefined;
};

let unmount: () => void;
beforeEach(() => {
  unmount = banners.subscribe(() => {});
});
afterEach(() => unmount());

test('of a burst only the first and the last banner are seen', () => {
  for (const text of ['saved', 'moved', 'shared']) show(text);
  const first = banners.get();
  expect(title()).toBe('saved');
  expect(first?.leaving).toBe(true);

  banners.gone(first?.id ?? 0);
  expect(title()).toBe('shared');
  expect(banners.get()?.leaving).toBe(false);

  // The first one's timer fires late.
  banners.hide(first?.id ?? 0);
  banners.gone(first?.id ?? 0);
  expect(title()).toBe('shared');
  expect(banners.get()?.leaving).toBe(false);
});

test('a banner before the host is mounted is dropped', () => {
  unmount();
  show('too early');
  unmount = banners.subscribe(() => {});
  expect(banners.get()).toBeUndefined();
});
