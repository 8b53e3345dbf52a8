import { groupsOf } from '@/data/rules/lists';
import { DAY } from '@/dates/rules/days';
import { isId, isLinked } from '../access/people';
import type { Backend } from '../Backend';
import { MOST_AHEAD } from '../gathering';
import { nearbyKey } from '../limits';
import type { Change } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import { compileFind } from '../store/localData';
import { digestOf } from '../store/tokens';
import { mergeOf, setOf } from '../store/writes';

const talk = /^(message_threads\/[^/]+)(\/messages\/[^/]+)?$/;
const talkOf = ({ path }: Change): string | undefined => talk.exec(path)?.[1];

/** Of strangers in one network: fewer than a phone shows at once. */
const MOST_PLACES = 10;
/** Behind all others, and without a time beside it. */
const AT_THE_END = 0;

/** Of somebody who was never answered. Once its talk stands elsewhere, it has been. */
interface Place {
  path: string;
  at: number;
}

/**
 * A talk stands in the lists of its two people where something was said in it last, whatever apps say of that. Nobody can take one
 * off their list, and anybody may sign up hundreds of times: so all strangers in a network whom somebody has never answered have
 * a few places there together, and each is taken anew once a day. Their other talks wait at the end for an answer.
 */
export function keepTalksInOrder(backend: Pick<Backend, 'accounts' | 'database' | 'documents' | 'now'>): void {
  const { database, documents, now } = backend;

  const hasSpoken = (path: string, userId: string): boolean => {
    const where: [string, '==', unknown][] = [
      ['userId', '==', userId],
      // A mark that they were typing stays when they send nothing.
      ['isSystem', '==', false],
    ];
    return documents.find(compileFind({ collection: `${path}/messages`, where, limit: 1 })).length > 0;
  };
  const isStranger = (writer: string, other: string): boolean => {
    const { look, find } = evidenceIn(documents);
    try {
      return !isLinked(look, find, writer, other);
    } catch {
      // It takes too long to find out.
      return true;
    }
  };
  const placeOfStranger = ({ path, at }: Place, was: number, [writer, other]: [string, string]): number => {
    const isOfToday = (moment: number) => moment > now() - DAY;
    if (isOfToday(was)) return was;
    const list = `users/${other}/tellers/${digestOf(`talks ${nearbyKey(backend, database.network, writer)}`)}`;
    const known = (documents.look(list)?.places ?? []) as Place[];
    const places = known.filter((each) => each.path !== path && documents.look(each.path)?.lastUpdated === each.at);
    if (places.length >= MOST_PLACES) {
      const [oldest] = places.splice(0, 1) as [Place];
      if (isOfToday(oldest.at)) return was;
      documents.commit([mergeOf(oldest.path, { lastUpdated: AT_THE_END })]);
    }
    documents.commit([setOf(list, { places: [...places, { path, at }] })]);
    return at;
  };

  documents.onCommit((changes, writer) => {
    if (!writer) return;
    for (const [path, some] of groupsOf(changes, talkOf)) {
      const thread = documents.look(path);
      if (!thread) continue;
      const own = some.find((change) => change.path === path);
      const last = Number((own ? own.before?.plain : thread)?.lastUpdated) || AT_THE_END;
      const messages = some.filter((change) => change.path !== path && !change.before);
      const said = messages.flatMap((message) => {
        const { isSystem = true, dateCreated } = documents.look(message.path) ?? {};
        return isSystem ? [] : Number(dateCreated) || 0;
      });
      if (!said.length && thread.lastUpdated === undefined) continue;
      // The machine's clock may have been ahead.
      const was = said.length && last > now() + MOST_AHEAD ? AT_THE_END : last;
      const at = Math.max(was, ...said);
      const other = (thread.users_array as unknown[]).find((uid) => uid !== writer);
      const isUnanswered = at > was && isId(other) && !hasSpoken(path, other) && isStranger(writer, other);
      const lastUpdated = isUnanswered ? placeOfStranger({ path, at }, was, [writer, other]) : at;
      if (lastUpdated !== thread.lastUpdated) documents.commit([mergeOf(path, { lastUpdated })]);
    }
  });
}
