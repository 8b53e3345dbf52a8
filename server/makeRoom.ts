import { PROFILE_FIELDS } from '@/users/records';
import { lettersOf } from './access/conditions';
import { MOST_LETTERS } from './access/documentTable';
import type { Data } from './store/Data';

const ofProfile = new Set<string>(PROFILE_FIELDS);

/** Of what people may make of them. */
const PART = 3 / 4;
const mostIn = (uid: string) =>
  Object.entries({
    [`users/${uid}`]: PART * MOST_LETTERS.portable,
    [`users/${uid}/private/integrations`]: PART * MOST_LETTERS.light,
  });

/**
 * Whoever had signed up with somebody's address may have filled these records. Their owner could add nothing any more: no
 * category and nobody to their team, and their phone not say that it wants to be told of something.
 */
export async function makeRoom(data: Data, uid: string): Promise<void> {
  for (const [path, most] of mostIn(uid))
    await data.change(async (change) => {
      // These may take all of it without keeping the rest from being changed.
      const { userEvents: _, ...record } = (await change.read(path)) ?? {};
      if (lettersOf(record) <= most) return;
      const fields = Object.entries(record).map(([name, value]) => ({ name, letters: lettersOf({ [name]: value }) }));
      // What is long goes first, and of thousands of short ones what no profile shows.
      const weight = ({ name, letters }: (typeof fields)[number]) => (ofProfile.has(name) ? letters / 1000 : letters);
      let room = most;
      const gone = fields
        .sort((a, b) => weight(a) - weight(b))
        .filter(({ letters }) => {
          const fits = letters <= room;
          if (fits) room -= letters;
          return !fits;
        });
      change.merge(path, Object.fromEntries(gone.map(({ name }) => [name, undefined])));
    });
}
