import type { UserRecord } from '@/users/records';
import type { Backend } from '../Backend';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

/**
 * Phones of earlier versions take their person's record for missing if they have written in it before they could read it, and
 * put the one of somebody new in its place. Refused, they would take a sign-up back.
 */
export function keepFirstRecord(backend: Pick<Backend, 'documents'>): void {
  correctWrites(backend, ({ path, before, after }) => {
    if (!before || !after || !/^users\/[^/]+$/.test(path)) return null;
    const [known, next] = [before.plain, after.plain] as Partial<UserRecord>[];
    // Who was only invited has never been here.
    const isBegunAnew = known?.lastLogin && next?.dateJoined && next.dateJoined !== known.dateJoined;
    return isBegunAnew ? mergeOf(path, before.plain) : null;
  });
}
