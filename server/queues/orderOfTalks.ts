import { groupsOf } from '@/data/rules/lists';
import type { Backend } from '../Backend';
import { MOST_AHEAD } from '../gathering';
import type { Change } from '../store/documents';
import { mergeOf } from '../store/writes';

const talk = /^(message_threads\/[^/]+)(\/messages\/[^/]+)?$/;
const talkOf = ({ path }: Change): string | undefined => talk.exec(path)?.[1];

/**
 * A talk stands in the lists of its two people where something was said in it last, whatever apps say of that. Nobody can take one off their
 * list, and by a tiny request each a stranger would lift hundreds above those of friends, without a word.
 */
export function keepTalksInOrder({ documents, now }: Pick<Backend, 'documents' | 'now'>): void {
  documents.onCommit((changes, writer) => {
    if (!writer) return;
    for (const [path, some] of groupsOf(changes, talkOf)) {
      const thread = documents.look(path);
      if (!thread) continue;
      const own = some.find((change) => change.path === path);
      const last = Number((own ? own.before?.plain : thread)?.lastUpdated) || 0;
      const said = some.flatMap((change) => {
        const { isSystem = true, dateCreated } = (!change.before && documents.look(change.path)) || {};
        return change.path === path || isSystem ? [] : Number(dateCreated) || 0;
      });
      if (!said.length && thread.lastUpdated === undefined) continue;
      // The machine's clock may have been ahead.
      const was = said.length && last > now() + MOST_AHEAD ? 0 : last;
      const lastUpdated = Math.max(was, ...said);
      if (lastUpdated !== thread.lastUpdated) documents.commit([mergeOf(path, { lastUpdated })]);
    }
  });
}
