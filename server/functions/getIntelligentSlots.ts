import { findEmptySlots } from '@/agenda/rules/freeSlots';
import { forSignedIn } from './BackendFunction';
import { listIn, numberIn } from './requests';

/** The rows tell their hours as the person's clock showed them, so no time zone is needed. */
export const getIntelligentSlots = forSignedIn(async ({ data: rows, requiredDuration }) =>
  findEmptySlots(
    listIn(rows).map((row) => Object.assign(row, { data: listIn(row.data) })),
    numberIn(requiredDuration) || 0,
  ),
);
