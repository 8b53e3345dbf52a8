import { reported } from '@/report';
import { firestore } from './backend';
import { raised } from './onlyOnce';

/**
 * For figures that nobody misses, such as how often something was seen. Of one whose answer is lost nobody knows whether
 * it has counted: it isn't sent again.
 */
export function countQuietly(path: string, ...counters: string[]): void {
  let isSent = false;
  const counting = firestore().runTransaction(async (transaction) => {
    if (isSent) return;
    isSent = true;
    transaction.update(firestore().doc(path), raised(Object.fromEntries(counters.map((counter) => [counter, 1]))));
  });
  counting.catch(reported(`counting ${counters.join(', ')}`));
}
