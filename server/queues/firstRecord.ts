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
    if (!known || !next?.dateJoined || next.dateJoined === known.dateJoined) return null;
    // Who signs up on an invitation only adds to its record.
    const isBegunAnew = known.lastLogin || Object.keys(known).some((field) => !(field in next));
    return isBegunAnew ? mergeOf(path, before.plain) : null;
  });
}
