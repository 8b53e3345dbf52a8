import {
  browserLocalPersistence,
  indexedDBLocalPersistence,
  inMemoryPersistence,
  type Persistence,
} from 'firebase/auth';
import { isPhonePage } from '@/device/browser/phonePage';

/** A phone signs its own person into each board. */
export const authPersistence: Persistence[] = isPhonePage()
  ? [inMemoryPersistence]
  : [indexedDBLocalPersistence, browserLocalPersistence];
