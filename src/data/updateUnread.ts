import { firestore } from './backend';

/**
 * For a record that this device may not have read. Else the client would take what it has written for all that is there:
 * until it hears of the rest, whoever opens the record is told that there is none.
 */
export const updateUnread = (path: string, fields: object): Promise<void> =>
  firestore().runTransaction(async (transaction) => {
    transaction.update(firestore().doc(path), fields);
  });
