import { channel } from '@/data/channel';
import { isOutdated } from '../browser/isOutdated';
import { leaveBeside } from '../browser/leaveBeside';
import type { App, AppState, Facts } from '../types';

export function simulateApp(facts: Pick<Facts, 'os'>) {
  const states = channel<[AppState]>();
  const links = channel<[string]>();
  const backHandlers: (() => boolean | undefined)[] = [];
  let isAway = false;
  let missedLink: string | null = null;

  const pass = (...passed: AppState[]) => {
    for (const state of passed) states.tell(state);
  };
  const controls = {
    leave: () => {
      if (isAway) return;
      isAway = true;
      pass(...(facts.os === 'ios' ? (['inactive', 'background'] as const) : (['background'] as const)));
    },
    comeBack: () => {
      if (!isAway) return;
      isAway = false;
      pass('active');
    },
    /** A call, or the control centre. Android's apps notice nothing. */
    interrupt: () => {
      if (facts.os === 'ios') pass('inactive', 'active');
    },
    /** Android's button. False: nobody took it, and the phone would leave the app. */
    back: () => [...backHandlers].reverse().some((handler) => handler() === true),
    openLink: (url: string) => {
      controls.comeBack();
      if (links.hasListeners()) links.tell(url);
      else missedLink = url;
    },
  };

  const app: App = {
    onState: states.on,
    onBack: (handler) => {
      const own = () => handler() === true;
      backHandlers.push(own);
      return () => {
        const index = backHandlers.indexOf(own);
        if (index >= 0) backHandlers.splice(index, 1);
      };
    },
    address: null,
    onLink: (listener) => {
      const missed = missedLink;
      missedLink = null;
      if (missed) listener(missed, true);
      return links.on((url) => listener(url, false));
    },
    keepAwake: () => () => {},
    askReview: async () => {},
    openSettings: () => {},
    restart: () => location.reload(),
    isOutdated,
    leaveBeside,
  };
  const reset = () => {
    isAway = false;
    missedLink = null;
  };
  return { device: app, controls, isAway: () => isAway, reset };
}
