import type { Backend } from '../Backend';
import { compileFind } from '../store/localData';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

const message = /^((?:posts|message_threads)\/[^/]+)\/messages\/[^/]+$/;

/** Marks of who was typing lie between the messages. */
const MOST_LOOKED_AT = 50;

/**
 * Lists show the first words of what was said last in a talk, and how many comments a post has. Whoever deletes a message, as it
 * went to the wrong person, has it deleted there, too.
 */
export function forgetTakenBack({ documents }: Pick<Backend, 'documents'>): void {
  const latestIn = (collection: string): unknown =>
    documents
      .find(compileFind({ collection, orderBy: ['dateCreated', 'desc'], limit: MOST_LOOKED_AT }))
      .find(({ plain }) => !plain.isSystem)?.plain.text;
  correctWrites({ documents }, ({ path, before, after }) => {
    const [, place = ''] = (!after && message.exec(path)) || [];
    const talk = place && !before?.plain.isSystem ? documents.look(place) : null;
    if (!talk) return null;
    const isLatest = talk.latestComment === before?.plain.text;
    return mergeOf(place, {
      totalComments: Math.max(0, (Number(talk.totalComments) || 0) - 1),
      ...(isLatest && { latestComment: latestIn(`${place}/messages`) ?? null }),
    });
  });
}
