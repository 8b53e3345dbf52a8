import { store } from '@/store/store';
import type { BundleRecord } from './records';

/** False: it was refused, and the person has been told. */
export const saveBundle = (item: BundleRecord, how: 'made' | 'removed' = 'made'): Promise<boolean> =>
  store.save({ kind: 'bundle', item, how });
