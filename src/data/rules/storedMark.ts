/** Stands where a person's change has been stored, so that it isn't taken a second time. */
export const storedMark = (uid: string, name: string): string => `offline_sync/${uid}/jobs/${name}`;
