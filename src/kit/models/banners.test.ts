import { afterEach, beforeEach, expect, test, vi } from 'vitest';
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

test('each banner of a burst is seen, in turn and once', () => {
  for (const text of ['saved', 'moved', 'moved', 'shared', 'saved']) show(text);
  const seen: (string | undefined)[] = [];
  for (let first = banners.get(); first; first = banners.get()) {
    seen.push(title());
    expect(first.leaving).toBe(false);
    banners.hide(first.id);
    banners.gone(first.id);
    // Its timer fires late.
    banners.hide(first.id);
    banners.gone(first.id);
  }
  expect(seen).toEqual(['saved', 'moved', 'shared']);
});

test('of many confirmations of one kind only the first and the last are read, and whatever went wrong', () => {
  const say = (description: string, isToRead = false) =>
    banners.show({ kind: 'tile', title: 'Success', description, duration: 3000, slideMs: 500, isToRead });
  for (const name of ['Ann', 'Ben']) say(name);
  say('Not Cat', true);
  for (const name of ['Dan', 'Eve']) say(name);
  const seen: string[] = [];
  for (let first = banners.get(); first; first = banners.get()) {
    if (first.banner.kind === 'tile') seen.push(first.banner.description);
    banners.gone(first.id);
  }
  expect(seen).toEqual(['Ann', 'Not Cat', 'Eve']);
});

test('others wait as long as it takes to read the first', () => {
  const long = 'Give yourself a pat on the back. You earned it.';
  banners.show({ kind: 'tile', title: 'Congratulations', description: long, duration: 8000, slideMs: 500 });
  expect(banners.get()?.stay).toBe(8000);
  banners.show({ kind: 'points', description: '+3', duration: 2000, slideMs: 500 });
  expect(banners.get()?.stay).toBeGreaterThan(3000);
  expect(banners.get()?.stay).toBeLessThan(5000);
});

test('who goes on needs no confirmation any more, but reads what went wrong', () => {
  const say = (isToRead: boolean) =>
    banners.show({
      kind: 'tile',
      title: 'Not saved: no room',
      description: '',
      duration: 8000,
      slideMs: 500,
      isToRead,
    });
  say(false);
  banners.makeWay();
  expect(banners.get()?.stay).toBeLessThan(1500);
  banners.gone(banners.get()?.id ?? 0);
  say(true);
  banners.makeWay();
  expect(banners.get()?.stay).toBeGreaterThan(1900);
});

test('what is said while the app starts waits for the host; after that nothing waits without one', async () => {
  unmount();
  show('too late');
  unmount = banners.subscribe(() => {});
  expect(banners.get()).toBeUndefined();

  vi.resetModules();
  const { banners: starting } = await import('./banners');
  starting.show({ kind: 'points', description: '+2', duration: 3000, slideMs: 500 });
  starting.subscribe(() => {});
  expect(starting.get()?.banner).toMatchObject({ description: '+2' });
});
