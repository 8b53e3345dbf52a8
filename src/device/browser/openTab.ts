import { isWebAddress } from '../rules/links';

/** Opens a web page, or a file that this page holds, in a tab of its own. */
export function openTab(url: string): void {
  if (!isWebAddress(url) && !url.startsWith('blob:')) throw new Error('Only web pages can be opened');
  window.open(url, '_blank', 'noopener,noreferrer');
}
