import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Backend } from '../Backend';
import { bookedBeside, freeTime } from '../functions/bookedTimes';
import { page } from './page';

/** More than one visitor can have. */
const MANY = 10;

/** Somebody with many addresses may have taken all that they could. */
const freeAll = (booking: string, others: number) => `
  <p style="margin-top:28px">${others} other times were booked from the same network. If nobody means to come, free them all.</p>
  <form method="post" action="?booking=${encodeURIComponent(booking)}&amp;all" class="actions">
    <button class="button quiet">Free all ${others + 1} times</button>
  </form>`;

/** Where the owner of a booking page gives a booked time back. It asks first: programs follow the links in mails. */
export async function freeTimePage(
  { data, settings }: Backend,
  query: URLSearchParams,
  isSure: boolean,
): Promise<string> {
  const booking = query.get('booking') ?? '';
  if (isSure) await freeTime(data, booking, query.has('all'));
  const others = isSure ? null : await bookedBeside(data, booking);
  if (others !== null)
    return page({
      title: 'Free this time?',
      body: `
        <p>Others can then book it. Your visitor hears nothing of this from us, so please write to them yourself.</p>
        <form method="post" class="actions"><button class="button">Free this time</button></form>
        ${others < MANY ? '' : freeAll(booking, others)}`,
    });
  return page({
    title: 'This time is free',
    body: `
      <p>Your booking page offers it again, unless something else stands in your calendar.</p>
      <p class="actions"><a class="button" href="${escapeHtml(settings.webUrl)}/">Go to Norim</a></p>`,
  });
}
