import type { Stop } from '@/device/types';

const KEYS = ['Enter', ' ', 'Escape'];

/**
 * While a key is held, a browser presses the button again and again, and then whatever comes to have the focus: a habit
 * would be counted six times, and a question answered unread. Only words are written by repetition.
 */
export function pressKeysOnce(): Stop | undefined {
  if (typeof document === 'undefined') return;
  const hear = (event: KeyboardEvent) => {
    if (!event.repeat || !KEYS.includes(event.key)) return;
    const target = event.target as HTMLElement;
    const writes = event.key === ' ' ? 'textarea, input:not([type=checkbox])' : 'textarea';
    if (event.key !== 'Escape' && (target.isContentEditable || target.matches(writes))) return;
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('keydown', hear, true);
  return () => document.removeEventListener('keydown', hear, true);
}
