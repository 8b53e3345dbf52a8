import * as records from '@/data/rules/mergeRecord';
import * as moved from '@/data/rules/movedRecord';
import { inTime } from '../../store/inTime';

/** The app's rules for what several people have written, which keep nobody else waiting for long here. */
export const withQueuedEdit: typeof records.withQueuedEdit = (...all) =>
  inTime(() => records.withQueuedEdit(...all), all);
export const withWrite: typeof records.withWrite = (...all) => inTime(() => records.withWrite(...all), all);
export const withNews: typeof moved.withNews = (...all) => inTime(() => moved.withNews(...all), all);
