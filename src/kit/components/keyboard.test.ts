import { Keyboard } from 'react-native';
import { expect, test, vi } from 'vitest';
import { keyboard } from './keyboard';

test('only what is in front makes room for the keyboard', () => {
  sim.reset({ os: 'android' });
  // Browsers know no keyboard, and no field that it is for.
  vi.stubGlobal('requestAnimationFrame', () => 0);
  const listen = vi.spyOn(Keyboard, 'addListener');
  const say = (event: string, endCoordinates: object) => {
    for (const [name, listener] of listen.mock.calls as unknown[][]) {
      if (name === event) (listener as (told: object) => void)({ endCoordinates });
    }
  };
  const [page, sheet, pageBehind] = [{ isSheet: false }, { isSheet: true }, { isSheet: false }];
  const tops = () => [page, sheet, pageBehind].map(keyboard.topFor);
  const heard = vi.fn();
  keyboard.subscribe(heard);
  keyboard.comeToFront(page);

  say('keyboardDidShow', { screenY: 340, height: 252 });
  expect(tops()).toEqual([340, null, null]);
  const close = keyboard.comeToFront(sheet);
  // A page that opens meanwhile lies below the sheet.
  keyboard.comeToFront(pageBehind);
  expect(tops()).toEqual([null, 340, null]);
  close();
  expect(tops()).toEqual([null, null, 340]);
  heard.mockClear();
  say('keyboardDidHide', { screenY: 640, height: 0 });
  expect(tops()).toEqual([null, null, null]);
  expect(heard).toHaveBeenCalledOnce();
});
