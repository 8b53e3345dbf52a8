import { escapeHtml } from '@/kit/rules/escapeHtml';
import { palette } from '@/kit/rules/palette';
import { isColor } from '@/kit/rules/reportPage';
import type { NoteRecord } from '../records';
import { noteInk } from './noteInk';

/** Notes as coloured cards, for a page to print. */
export function noteCards(notes: readonly NoteRecord[]): string {
  return notes
    .map(({ text, cover, color }) => {
      const ground = [cover, color].find(isColor) ?? 'white';
      const ink = ground === 'white' ? palette.darkInk : noteInk(ground);
      const look = `background:${ground};color:${ink};border-radius:8px;border:2px solid grey;min-height:50px;text-align:left;margin-bottom:10px;padding:10px;white-space:pre-wrap`;
      return `<br><div style="${look}">${escapeHtml(text ?? '')}</div>`;
    })
    .join('\n');
}
