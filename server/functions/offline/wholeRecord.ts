import { withDetails } from '@/data/rules/mergeRecord';
import type { Plain } from '../../access/caller';
import { type Circumstances, isLegibleEdit, type Job } from './Job';
import { withQueuedEdit } from './merges';

/** Early apps say all of a record. What is there as their phone knew it nobody has changed on it: others may have since. */
export function withNewsOfOthers(
  job: Job,
  fields: Plain,
  { path, before }: { path: string; before: Plain },
  { knownOf }: Circumstances,
): Plain {
  const known = job.isComplete ? null : knownOf(path);
  const opened = known && withDetails(known);
  const edit = { ...job, opened, item: { ...opened, ...fields } };
  return opened && isLegibleEdit(edit, before) ? withQueuedEdit(job.kind, edit, before) : fields;
}
