import { browserLocalPersistence, indexedDBLocalPersistence, type Persistence } from 'firebase/auth';

export const authPersistence: Persistence[] = [indexedDBLocalPersistence, browserLocalPersistence];
