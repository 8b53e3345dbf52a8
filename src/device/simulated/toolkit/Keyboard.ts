import TextInputState from 'react-native-web/dist/modules/TextInputState';
import { listen } from '../../browser/listen';
import { BUTTONS, keyboardHeight } from '../edges';
import { factsOf } from '../facts';

type Listener = (event: object) => void;

/** After a press its click still has to find what it was meant for. */
const AFTER_PRESS_MS = 30;
/** Nothing tells when a field that has the focus is taken away. */
const LOOK_MS = 200;
const FIELD = `textarea, [contenteditable=true],
  input:not([type=button], [type=checkbox], [type=color], [type=date], [type=file], [type=radio], [type=range], [type=time])`;

const isIos = factsOf(location.search).os === 'ios';
const listeners = new Map<string, Set<Listener>>();
let isShown = false;
let isPressed = false;

function focused(): HTMLElement | null {
  let element = document.activeElement;
  // The web view plays in a frame of the same origin.
  while (element instanceof HTMLIFrameElement) element = element.contentDocument?.activeElement ?? null;
  return element as HTMLElement | null;
}

const hasField = () => !!focused()?.matches(FIELD);

function tell(name: string): void {
  const height = isShown ? keyboardHeight() : 0;
  const endCoordinates = {
    screenX: 0,
    screenY: innerHeight - height,
    width: innerWidth,
    // Android counts from its buttons.
    height: isShown && !isIos ? height - BUTTONS : height,
  };
  const event = { duration: isIos ? 250 : 0, easing: 'keyboard', endCoordinates };
  for (const listener of [...(listeners.get(name) ?? [])]) listener(event);
}

function follow(): void {
  if (isPressed || hasField() === isShown) return;
  isShown = !isShown;
  const what = isShown ? 'Show' : 'Hide';
  if (isIos) tell(`keyboardWill${what}`);
  tell(`keyboardDid${what}`);
}

const soon = () => void setTimeout(follow, AFTER_PRESS_MS);
const press = (isDown: boolean) => () => {
  isPressed = isDown;
  soon();
};
listen(window, ['pointerdown'], press(true));
listen(window, ['pointerup', 'pointercancel'], press(false));
listen(document, ['focusin', 'focusout'], soon);
setInterval(follow, LOOK_MS);

// Phones know it by this name alone.
TextInputState.currentlyFocusedInput = () => TextInputState.currentlyFocusedField();

/** In place of the toolkit's own, which knows none: it comes with a field's focus, and tells of it as this phone does. */
const Keyboard = {
  addListener: (name: string, listener: Listener) => {
    const own = listeners.get(name) ?? new Set();
    listeners.set(name, own.add(listener));
    return { remove: () => own.delete(listener) };
  },
  dismiss: () => {
    if (hasField()) focused()?.blur();
  },
  isVisible: () => isShown,
  scheduleLayoutAnimation: () => {},
};
export default Keyboard;
