import type { Uri } from '../types';

/** Some packages answer with a bare path; records and offline jobs tell local files by "file:/". */
export const asFileUri = (path: string): Uri => (path.startsWith('/') ? `file://${path}` : path);
