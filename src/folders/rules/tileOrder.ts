import { GOAL_CONTENT_TYPE, type GoalContentType, type GoalRecord } from '../records';

const USUAL = Object.values(GOAL_CONTENT_TYPE);

/** In which order a goal shows its contents. What this version doesn't know is left out. */
export function tileOrder({ goalContentsOrder }: Pick<GoalRecord, 'goalContentsOrder'>): GoalContentType[] {
  if (!goalContentsOrder?.length) return USUAL;
  return [...new Set(goalContentsOrder.map(({ id }) => id).filter((id) => USUAL.includes(id)))];
}
