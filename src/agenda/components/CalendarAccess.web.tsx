/** A browser has no calendar of its own. */
export const CalendarAccess = (): null => null;
