import { store } from '@/store/store';
import type { BundleRecord } from './records';
import { writeBundle } from './recordWrites';

/** False: it was refused, and the person has been told. */
export function saveBundle(item: BundleRecord, how: 'made' | 'removed' = 'made'): Promise<boolean> {
  const change = { kind: 'bundle', item, how } as const;
  return store.save(change, () => writeBundle(item, change));
}
