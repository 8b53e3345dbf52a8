/** Of stored dates; never changes. */
export const STORED_DAY = 'MM-DD-YYYY';

/** A time of day, as the person reads it. */
export const timeFormat = ({ is24Hours }: { is24Hours: boolean }): string => (is24Hours ? 'H:mm' : 'hh:mm a');
