import { MONTH_DAYS } from '@/forms/rules/recurrence';
import { escapeHtml } from '@/kit/rules/escapeHtml';

export interface HabitMonth {
  title: string;
  /** Of the month, from 1. */
  checkedDays: readonly number[];
}

interface Words {
  heading: string;
  nameOfColumn: string;
}

/** All days have room on a phone's paper, which is 612 pixels wide. */
const TABLE_STYLE = `
table { width: 100%; table-layout: fixed; border-collapse: collapse; font-size: 9px }
tr { break-inside: avoid }
td { padding: 4px 0; text-align: left; border: 1px solid #999 }
td:first-child { padding: 4px; font-size: 11px; overflow-wrap: anywhere }`;

/** PNG pictures as Base64 texts, and under them a month of habits. */
export function statsPage(pictures: readonly string[], habits: readonly HabitMonth[], words: Words): string {
  const images = pictures.map(
    (picture) =>
      `<div style="text-align:center;margin-bottom:5px"><img style="width:90%" src="data:image/png;base64,${picture}"></div>`,
  );
  const rows = habits.map(({ title, checkedDays }) => {
    const cells = MONTH_DAYS.map((day) => `<td style="text-align:center">${checkedDays.includes(day) ? 'x' : ''}</td>`);
    return `<tr><td>${escapeHtml(title)}</td>${cells.join('')}</tr>`;
  });
  const head = MONTH_DAYS.map(
    (day) => `<td style="width:15px;box-sizing:border-box;text-align:center">${day}</td>`,
  ).join('');
  return `${images.join('\n')}
<style>${TABLE_STYLE}</style><div style="height:50px"></div>
<h2 style="text-align:center;margin-top:50px;font-size:50px;font-weight:bold;font-family:Poppins,sans-serif">${escapeHtml(words.heading)}</h2>
<div style="background:linear-gradient(#ffffff,#eeeeee);box-shadow:0 4px 12px rgba(0,0,0,.1);border-radius:12px;padding:12px">
<table><tr><td>${escapeHtml(words.nameOfColumn)}</td>${head}</tr>
${rows.join('\n')}</table></div><div style="height:100px"></div>`;
}
