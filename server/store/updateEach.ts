import { noteFailure, refusalFor } from '../noteFailure';
import { eachOf } from './slices';

/**
 * For what an update does once to records of earlier versions. Those hold whatever somebody has put there, and one that
 * can't be changed keeps nobody from a backend that starts.
 */
export async function updateEach<T>(records: readonly T[], update: (record: T) => Promise<unknown>): Promise<void> {
  await eachOf(records, (record) =>
    update(record).catch((error) => {
      // All is done once there is room.
      if (refusalFor(error).status === 507) throw error;
      noteFailure('Updating an earlier record', error);
    }),
  );
}
