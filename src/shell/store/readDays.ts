import { localDay } from '@/dates/rules/days';
import { isDueOn } from '@/dates/rules/schedule';
import type { UserLists } from '@/store/records';

const MOST_MS = 10;

/**
 * Reads on which days the lists' records are due, and answers the person in between: others may have put tens of thousands
 * into a folder, and the first view that asked would be busy with all of them.
 */
export async function readDays({ tasks, routines }: Pick<UserLists, 'tasks' | 'routines'>): Promise<void> {
  const today = localDay(Date.now());
  let begun = performance.now();
  for (const list of [tasks, routines]) {
    for (const item of list) {
      if (performance.now() - begun > MOST_MS) {
        await new Promise((others) => setTimeout(others));
        begun = performance.now();
      }
      isDueOn(item, today);
    }
  }
}
