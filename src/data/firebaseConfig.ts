import { backendUrl, bucket, hostedProject, projectId } from '@/configuration';

export interface FirebaseConfig {
  apiKey: string;
  authDomain: string;
  databaseURL: string;
  projectId: string;
  storageBucket: string;
  messagingSenderId: string;
  appId: string;
  measurementId?: string;
  /** Set for the local backend, which answers for all services of a hosted project. */
  backend?: string;
}

/** A hosted project's web configuration, where a setting names one; else the local backend's. */
export function firebaseConfig(isDev = true): FirebaseConfig {
  const hosted = hostedProject(isDev);
  if (hosted) return JSON.parse(hosted);
  return {
    apiKey: 'local',
    authDomain: '',
    // Only the first label of this address counts, and it must have three.
    databaseURL: `https://${projectId()}.norim.invalid`,
    projectId: projectId(),
    storageBucket: bucket(),
    messagingSenderId: '',
    appId: '',
    backend: backendUrl(),
  };
}
