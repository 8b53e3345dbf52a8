import { groupsOf } from '@/data/rules/lists';
import type { Backend } from '../Backend';
import type { Change } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import { compileFind } from '../store/localData';
import { mergeOf } from '../store/writes';

const message = /^((?:posts|message_threads)\/[^/]+)\/messages\/[^/]+$/;
const talkOf = ({ path }: Change): string => message.exec(path)?.[1] ?? '';

/** Marks of who was typing lie between the messages. Everybody waits while these are read. */
const MOST_LOOKED_AT = 10;

/**
 * Lists show the first words of what was said last in a talk. Whoever deletes a message, as it went to the wrong person, has it
 * deleted there, too. How much was said stays as it was: apps count that up alone, as they do likes and views.
 */
export function forgetTakenBack({ documents }: Pick<Backend, 'documents'>): void {
  const latestIn = (collection: string): unknown =>
    documents
      .find(compileFind({ collection, orderBy: ['dateCreated', 'desc'], limit: MOST_LOOKED_AT }))
      .find(({ plain }) => !plain.isSystem)?.plain.text;
  documents.onCommit((changes, writer) => {
    const isGone = (each: Change) => !each.after && talkOf(each) && each.before && !each.before.plain.isSystem;
    const talks = groupsOf(changes.filter(isGone), talkOf);
    if (!writer || !talks.size) return;
    const { look } = evidenceIn(documents);
    const writes = [...talks].flatMap(([talk, messages]) => {
      const known = look(talk);
      if (!known || !messages.some(({ before }) => before?.plain.text === known.latestComment)) return [];
      // Apps delete one at a time.
      const latest = talks.size === 1 ? latestIn(`${talk}/messages`) : null;
      return mergeOf(talk, { latestComment: latest ?? null });
    });
    if (writes.length) documents.commit(writes, { writer });
  });
}
