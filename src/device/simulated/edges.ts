import { factsOf } from './facts';

/** Android's three buttons. */
export const BUTTONS = 48;
/** Turned phones have a lower one. */
export const keyboardHeight = () => (innerHeight < 500 ? 200 : 300);

/** What this phone lays over the window: its signs or its notch, and its buttons or the line to swipe by. */
export function edgesOf(address: string) {
  const { os, tablet } = factsOf(address);
  const isTurned = innerWidth > innerHeight && !tablet;
  if (os === 'android') {
    return { top: 24, left: 0, right: isTurned ? BUTTONS : 0, bottom: isTurned ? 0 : BUTTONS };
  }
  if (tablet) return { top: 24, left: 0, right: 0, bottom: 20 };
  const notch = new URLSearchParams(address).has('island') ? 59 : 47;
  return isTurned ? { top: 0, left: notch, right: notch, bottom: 21 } : { top: notch, left: 0, right: 0, bottom: 34 };
}
