import { DAY, MINUTE } from '@/dates/rules/days';
import type { Backend } from '../Backend';
import { MOST_AHEAD } from '../gathering';
import type { Find } from '../store/Data';
import type { Documents } from '../store/documents';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/**
 * In the community people may hide who they are. By its own clock a device would tell it: how far that is off everybody sees
 * by when its person earned points.
 */
const BY_OUR_CLOCK = Number.NEGATIVE_INFINITY;

/** What comes by itself into others' lists, by which date it stands there, and how far that may be ahead. */
const listed: [path: RegExp, date: string, most: number][] = [
  [/^users\/[^/]+\/notifications\/[^/]+$/, 'dateCreated', MOST_AHEAD],
  [/^(message_threads|goals)\/[^/]+\/messages\/[^/]+$/, 'dateCreated', MOST_AHEAD],
  [/^(posts|help)\/[^/]+(\/messages\/[^/]+)?$/, 'dateCreated', BY_OUR_CLOCK],
  [/^(posts|help)\/[^/]+$/, 'lastUpdated', BY_OUR_CLOCK],
  [/^goals\/[^/]+\/images\/[^/]+$/, 'dateCreated', MOST_AHEAD],
  [/^teams\/[^/]+$/, 'dateCreated', MOST_AHEAD],
  [/^archived_tasks\/[^/]+$/, 'dateArchived', MOST_AHEAD],
  [/^goals\/[^/]+\/automations\/[^/]+\/history\/[^/]+$/, 'dateCreated', MOST_AHEAD],
  // Whoever has earned points last is in everybody's ranking.
  [/^users\/[^/]+$/, 'lastUpdatedPoints', 10 * MINUTE],
  // Apps have learned this time from the backend, whose own clock may have been put right since.
  [/^(goals|users)\/[^/]+\/changes\/[^/]+$/, 'at', 10 * MINUTE],
  // Everybody sees the public ones.
  [/^goals\/[^/]+$/, 'lastUpdated', MOST_AHEAD],
];

const post = /^(posts|help)\/[^/]+$/;
/**
 * It stands where it was changed last, and nobody says that this was earlier: whoever joins a folder that is open to all would
 * bury it below their own.
 */
const folder = /^goals\/[^/]+$/;

/**
 * The time at which the backend has stored something last. Some machines learn the time only after their start: until then
 * all that people say would be as of long ago.
 */
const latest = ({ version }: Pick<Documents, 'version'>): number => Math.floor(version / 1000);

/**
 * These lists begin with the newest. Whatever says that it is of a year to come would stand at their top until then, and
 * hide all else, or be left out itself; and so would any text, as texts come behind all numbers. With a hundred dates that
 * are none the index gives no order, and whoever asks for the newest waits until all are read. Phones whose clock is a little
 * fast are believed.
 */
export function keepOrder({ documents, now: clock }: Pick<Backend, 'documents' | 'now'>): void {
  correctWrites({ documents }, ({ path, before, after }) => {
    const last = latest(documents);
    const dates = listed.flatMap(([place, date, most]) => {
      const was = before?.plain[date];
      // A post stays where it is. Who brought theirs up again and again would keep everybody else's from being seen.
      if (after && date === 'dateCreated' && post.test(path) && typeof was === 'number' && was <= last)
        return after.plain[date] === was ? [] : [[date, was]];
      const told = place.test(path) ? after?.plain[date] : undefined;
      if (told === undefined || (most === BY_OUR_CLOCK && told === was)) return [];
      // Nobody would see it for as long as the machine was once ahead. By what the device says its clock is right again.
      const isRight = last > clock() + DAY && Math.abs(Number(told) - clock()) < DAY;
      const now = isRight ? clock() : last;
      const latestOf = folder.test(path) && Number(was) <= now + most ? Number(was) : 0;
      const moment = Number(told) >= 0 && Number(told) <= now + most ? Math.max(Number(told), latestOf) : now;
      return moment === told ? [] : [[date, moment]];
    });
    return dates.length ? mergeOf(path, Object.fromEntries(dates)) : null;
  });
}

/** Earlier versions took any. Six such accounts would be all that everybody ever sees of the ranking. */
export async function correctRanking({ data, documents }: Pick<Backend, 'data' | 'documents'>): Promise<void> {
  const now = latest(documents);
  const where: Find['where'] = [['lastUpdatedPoints', '>', now + DAY]];
  for (const { path } of await data.find({ collection: 'users', where, pick: () => ({}) }))
    await data.change(async (change) => {
      if (await change.read(path)) change.merge(path, { lastUpdatedPoints: now });
    });
}
