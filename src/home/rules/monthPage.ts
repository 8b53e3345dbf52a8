import moment from 'moment';
import { toDayNumber, WEEKDAYS, weekdayOf } from '@/dates/rules/days';
import { escapeHtml } from '@/kit/rules/escapeHtml';
import { PAGE_HEAD } from '@/kit/rules/reportPage';
import { truncateString } from '@/kit/rules/truncateString';
import type { LookAheadDay, TimelineRow } from '../records';

/** Of a month without days. */
const USUAL_WEEKS = 5;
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
}

/** A month to print: a line for each week, from Sunday on, across a wide page. */
export function monthPage(days: readonly LookAheadDay[], words: Words): string {
  const weeks = Math.max(0, ...days.map(({ weekNumber = 0 }) => weekNumber)) || USUAL_WEEKS;
  const places = new Map(days.map((day) => [`${day.weekNumber} ${weekdayOf(toDayNumber(day.timestamp))}`, day]));
  const rows = Array.from({ length: weeks }, (_, week) => {
    const cells = WEEKDAYS.map((_, weekday) => cell(places.get(`${week + 1} ${weekday}`), words));
    return `<tr>${cells.join('')}</tr>`;
  });
  const head = WEEKDAYS.map((name) => `<th>${name}</th>`).join('');
  return `<!doctype html><html><head>${PAGE_HEAD}<style>${STYLE}
td { height: ${Math.floor(WEEKS_HEIGHT / weeks)}px }</style></head><body><table><tr>${head}</tr>
${rows.join('\n')}
</table></body></html>`;
}

function cell(day: LookAheadDay | undefined, words: Words): string {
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
