import type firebase from 'firebase/compat/app';
import { DAY } from '@/dates/rules/days';
import { backendClock } from './backendClock';

/**
 * For lists of what strangers have written. Whatever claims to come from another year would stay on top of them;
 * clocks that only go by a wrong time zone are let pass.
 */
export const newestFirst = (query: firebase.firestore.Query, field: string): firebase.firestore.Query =>
  query.where(field, '<=', backendClock.now() + DAY).orderBy(field, 'desc');
