import { isOfflineId } from './offlineIds';

interface Placed {
  id?: unknown;
  goalId?: unknown;
}

/**
 * Whoever knows the id of a record may give it to one in their own folder. It is another one then, unless one of the two
 * still bears the name that its folder had offline.
 */
export const liesElsewhere = (one: Placed, other: Placed): boolean =>
  one.goalId !== other.goalId && [one, other].every(({ goalId }) => !!goalId && !isOfflineId(goalId));

/** What looks for a task, note or habit among those of several folders compares by this, never by the id alone. */
export const areOneRecord = (one: Placed, other: Placed): boolean => one.id === other.id && !liesElsewhere(one, other);
