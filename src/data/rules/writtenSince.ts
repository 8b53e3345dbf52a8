import type { Milliseconds } from '@/agenda/records';
import { MINUTE } from '@/dates/rules/days';
import type { Kind } from '../records';
import { withDetails } from './mergeRecord';
import { wordsOf } from './refusals';

/** What has a connection is sent at once, and what others do is shown within a second. */
const WAITED = MINUTE;

/** Whoever was away deletes what they have seen, and not what others have written or attached there since. */
export function isWrittenSince(
  kind: Kind,
  { seen, stored, waited }: { seen: object; stored: object; waited: Milliseconds },
): boolean {
  if ((kind !== 'task' && kind !== 'note') || waited <= WAITED) return false;
  return wordsOf(withDetails(seen)) !== wordsOf(withDetails(stored)) || countFiles(stored) > countFiles(seen);
}

/** Notes have a picture alone. Addresses say nothing: a phone's files get others as they are sent. */
const countFiles = ({ filesArray, imageUrl }: { filesArray?: unknown; imageUrl?: unknown }): number =>
  Array.isArray(filesArray) && filesArray.length ? filesArray.length : Number(!!imageUrl);
