import type { Backend } from '../Backend';
import { compileFind } from '../store/localData';
import { mergeOf } from '../store/writes';

const registration = /^users\/[^/]+\/private\/integrations$/;

/** Those of the push service have some 40 letters. By "true" and "false" an index finds nothing: all would be looked through. */
export const isPhone = (token: unknown): token is string =>
  typeof token === 'string' && /^(?!(true|false)$)[ -~]{1,500}$/.test(token);

/**
 * An iPhone keeps its address for messages when somebody deletes the app without signing out. Whoever signs in there next
 * would read what the other one is told.
 */
export function tellLatestOfPhone({ documents }: Pick<Backend, 'documents'>): void {
  documents.onCommit((changes) => {
    for (const { path, before, after } of changes) {
      const token = registration.test(path) && after?.plain.expoToken;
      if (!isPhone(token) || before?.plain.expoToken === token) continue;
      const all = documents.find(
        compileFind({ collection: 'private', isGroup: true, where: [['expoToken', '==', token]] }),
      );
      const former = all.filter((each) => each.path !== path);
      if (former.length)
        documents.commit(former.map((each) => mergeOf(each.path, { fcmToken: null, expoToken: null })));
    }
  });
}
