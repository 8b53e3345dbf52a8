import { factsOf } from '../facts';

const KEY = 'norim-lays-out-from-the-right';
const language = factsOf(location.search).language.split('-')[0] ?? '';

/** As on phones, what the app allows counts from the next start. */
const isRTL = /^(ar|fa|he|ur)$/.test(language) && localStorage.getItem(KEY) !== 'false';

/** In place of the toolkit's own, which knows only pages that are laid out from the left. */
const I18nManager = {
  isRTL,
  doLeftAndRightSwapInRTL: true,
  getConstants: () => ({ isRTL, doLeftAndRightSwapInRTL: true }),
  allowRTL: (isAllowed: boolean) => localStorage.setItem(KEY, String(isAllowed)),
};
export default I18nManager;
