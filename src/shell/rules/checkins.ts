import { dayText, toDayNumber, type When } from '@/dates/rules/days';

/** Under which the store keeps a habit's check-in of a day. */
export const checkinKey = (routineId: string, when: When): string => `${routineId}_${dayText(toDayNumber(when))}`;
