import * as auth from 'firebase/auth';
import { phoneStorage } from './phoneStorage';

// The package's phone build has it, its types don't.
const { getReactNativePersistence } = auth as unknown as {
  getReactNativePersistence(storage: typeof phoneStorage): auth.Persistence;
};

export const authPersistence: auth.Persistence = getReactNativePersistence(phoneStorage);
