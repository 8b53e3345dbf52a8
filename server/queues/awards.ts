import { POINT_COUNTERS } from '@/users/records';
import { calendarOf } from '@/users/rules/calendarOf';
import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import { neighbourhoodOf } from '../networks';
import { tooManyOfThese } from '../store/DocumentError';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/** A person's points, in all or of one day. */
const place = /^users\/([^/]+)(\/actions\/[^/]+)?$/;

const pointsIn = (record: Plain | undefined, field: string): number => Number(record?.[field]) || 0;

/**
 * Whoever likes somebody's post or joins their folder gives them points. Apps give none to who has a hundred on a day, and show no
 * badge to who has too many: within a minute a stranger could take anybody's, and all that they would earn by themselves.
 */
export function boundAwards({ database, documents, limits }: Pick<Backend, 'database' | 'documents' | 'limits'>): void {
  correctWrites({ documents }, ({ path, before, after }, { writer }) => {
    const [, uid, ofDay] = place.exec(path) ?? [];
    if (!uid || uid === writer || !after) return null;
    const [was, is] = [before?.plain, after.plain];
    const isAward = POINT_COUNTERS.some((field) => pointsIn(is, field) > pointsIn(was, field));
    if (isAward && !limits.take('award', `${neighbourhoodOf(database.network)} ${path}`)) throw tooManyOfThese();
    if (ofDay || !was?.lastUpdatedPoints || was.lastUpdatedPoints === is.lastUpdatedPoints) return null;
    const dayOf = calendarOf(is);
    if (dayOf(Number(was.lastUpdatedPoints)) === dayOf(Number(is.lastUpdatedPoints))) return null;
    // What they had yesterday would count for today as well.
    const earned = pointsIn(is, 'todaysTotalPoints') - pointsIn(was, 'todaysTotalPoints');
    return mergeOf(path, { todaysTotalPoints: Math.max(0, earned) });
  });
}
