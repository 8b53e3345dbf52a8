import { DAY } from '@/dates/rules/days';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/** What comes by itself into others' lists, and by which date it stands there. */
const listed: [path: RegExp, date: string][] = [
  [/^users\/[^/]+\/notifications\/[^/]+$/, 'dateCreated'],
  [/^message_threads\/[^/]+$/, 'lastUpdated'],
  [/^(message_threads|goals|posts|help)\/[^/]+\/messages\/[^/]+$/, 'dateCreated'],
  [/^(posts|help)\/[^/]+$/, 'dateCreated'],
];

/**
 * These lists begin with the newest. Whatever says that it is of a year to come would stand at their top until then, and
 * hide all else, or be left out itself. Phones whose clock is a little fast are believed.
 */
export function keepOrder({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  correctWrites({ documents }, ({ path, after }) => {
    const [, date] = listed.find(([place]) => place.test(path)) ?? [];
    return date && Number(after?.plain[date]) > now() + DAY ? mergeOf(path, { [date]: now() }) : null;
  });
}
