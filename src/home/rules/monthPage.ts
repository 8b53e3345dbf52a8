import moment from 'moment';
import { weeksOf } from '@/dates/rules/weeksOf';
import { escapeHtml } from '@/kit/rules/escapeHtml';
import { PAGE_HEAD } from '@/kit/rules/reportPage';
import { truncateString } from '@/kit/rules/truncateString';
import type { LookAheadDay, TimelineRow } from '../records';

/** Together they fill a phone's wide page, in pixels. */
const WEEKS_HEIGHT = 505;

const STYLE = `
@page { size: landscape; margin: 24px }
body { margin: 0; padding: 12px; background: #eeeeee; font-family: Poppins, sans-serif; -webkit-print-color-adjust: exact }
table { width: 100%; table-layout: fixed; border-collapse: collapse; background: white; border: 1px solid #e1e1e1 }
th { height: 20px; font-weight: bold; text-align: center }
tr { break-inside: avoid }
td { padding: 4px; vertical-align: top; text-align: right; font-size: 14px; color: grey; border: 1px solid #e1e1e1 }
p { margin: 2px 0 0; text-align: left; font-size: 13px; line-height: 1.25; overflow-wrap: anywhere }
b { font-size: 10px }`;

interface Words {
  allDay: string;
  /** As in "hh:mm a". */
  timeFormat: string;
  /** From the first day of the person's week on. */
  weekdays: readonly string[];
  firstDayOfWeek: number;
}

/** A month to print: a line for each week, across a wide page. */
export function monthPage(days: readonly LookAheadDay[], words: Words): string {
  const weeks = weeksOf(days, new Date(days[0]?.timestamp ?? 0), words.firstDayOfWeek);
  const rows = weeks.map((week) => `<tr>${week.map((day) => cell(day, words)).join('')}</tr>`);
  const head = words.weekdays.map((name) => `<th>${escapeHtml(name)}</th>`).join('');
  return `<!doctype html><html><head>${PAGE_HEAD}<style>${STYLE}
td { height: ${Math.floor(WEEKS_HEIGHT / weeks.length)}px }</style></head><body><table><tr>${head}</tr>
${rows.join('\n')}
</table></body></html>`;
}

function cell(day: LookAheadDay | null, words: Words): string {
  if (!day) return '<td></td>';
  return `<td>${new Date(day.timestamp).getDate()}${day.items.map((row) => line(row, words)).join('')}</td>`;
}

function line({ date, timestamp, data }: TimelineRow, { allDay, timeFormat }: Words): string {
  const label = date === allDay ? allDay : moment(timestamp ?? date).format(timeFormat);
  const titles = [...data]
    .sort((one, other) => (one.timestamp ?? 0) - (other.timestamp ?? 0))
    .map(({ title, text }) => escapeHtml(truncateString(title || text, 20)));
  return `<p><b>${escapeHtml(label)}</b> - ${titles.join(',')}</p>`;
}
