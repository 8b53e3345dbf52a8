import type { Backend } from '../Backend';
import { compileFind } from '../store/localData';
import { mergeOf } from '../store/writes';
import { correctWrites } from './correctWrites';

const message = /^((?:posts|message_threads)\/[^/]+)\/messages\/[^/]+$/;

/** Marks of who was typing lie between the messages. */
const MOST_LOOKED_AT = 50;

/**
 * Lists show the first words of what was said last in a talk. Whoever deletes a message, as it went to the wrong person, has it
 * deleted there, too. How much was said stays as it was: apps count that up alone, as they do likes and views.
 */
export function forgetTakenBack({ documents }: Pick<Backend, 'documents'>): void {
  const latestIn = (collection: string): unknown =>
    documents
      .find(compileFind({ collection, orderBy: ['dateCreated', 'desc'], limit: MOST_LOOKED_AT }))
      .find(({ plain }) => !plain.isSystem)?.plain.text;
  correctWrites({ documents }, ({ path, before, after }) => {
    const [, place = ''] = (!after && message.exec(path)) || [];
    const talk = place && !before?.plain.isSystem ? documents.look(place) : null;
    const isLatest = talk && talk.latestComment === before?.plain.text;
    return isLatest ? mergeOf(place, { latestComment: latestIn(`${place}/messages`) ?? null }) : null;
  });
}
