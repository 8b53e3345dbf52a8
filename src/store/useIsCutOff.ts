import { useSyncExternalStore } from 'react';
import { connection } from '@/data/connection';

/** A browser can't reach the backend: nothing that is missing is known to be missing. */
export const useIsCutOff = (): boolean => useSyncExternalStore(connection.subscribe, connection.isLost);
