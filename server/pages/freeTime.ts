import { escapeHtml } from '@/kit/rules/escapeHtml';
import type { Backend } from '../Backend';
import { freeTime, isBooked } from '../functions/bookedTimes';
import { page } from './page';

/** Where the owner of a booking page gives a booked time back. It asks first: programs follow the links in mails. */
export async function freeTimePage({ data, settings }: Backend, booking: string, isSure: boolean): Promise<string> {
  if (isSure) await freeTime(data, booking);
  else if (await isBooked(data, booking))
    return page({
      title: 'Free this time?',
      body: `
        <p>Others can then book it. Your visitor hears nothing of this from us, so please write to them yourself.</p>
        <form method="post" class="actions"><button class="button">Free this time</button></form>`,
    });
  return page({
    title: 'This time is free',
    body: `
      <p>Your booking page offers it again, unless something else stands in your calendar.</p>
      <p class="actions"><a class="button" href="${escapeHtml(settings.webUrl)}/">Go to Norim</a></p>`,
  });
}
