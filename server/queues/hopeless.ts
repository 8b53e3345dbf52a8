import { DAY, MINUTE } from '@/dates/rules/days';
import type { Backend } from '../Backend';

/** Of something that fails all this time the fault is in itself, and ever more of them would be tried again. */
const LONG = 3 * DAY;
/** Nobody has tried it while the backend was off, and some mail servers take nothing at the first time. */
const TRIED = 360 * MINUTE;

/** Tells of what has been waiting since a moment whether to give it up when it fails once more. */
export function judgeFailures(backend: Pick<Backend, 'now'>): (since: number) => boolean {
  const start = backend.now();
  return (since) => backend.now() - since >= LONG && backend.now() - start >= TRIED;
}
