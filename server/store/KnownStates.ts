import { folderIdIn, isFolderPath, isItemPath } from '@/data/rules/toldChanges';
import type { Plain } from '../access/caller';
import type { Documents } from './documents';
import { Recent } from './Recent';
import type { StoredDocument } from './StoredDocument';

/** Letters, of some ten thousand tasks. They are in memory alone, and nobody ever gets them. */
const MOST = 20_000_000;
const LONGEST = 100_000;
const MOST_OF_ONE = 20;
const MOST_PEOPLE = 100_000;

interface Former {
  state: StoredDocument;
  /** The version that took its place. */
  until: number;
}

/** From one version to another. */
interface Stay {
  from: number;
  until: number;
}

const isMembership = (path: string): boolean => /^goals\/[^/]+\/users\/[^/]+$/.test(path);

/**
 * How records were when somebody's phone last asked for them. Early ones send all of a record that was changed offline, and
 * would take away what others have written since.
 */
export class KnownStates {
  private readonly former = new Recent<readonly Former[]>(
    MOST,
    (states) => states.reduce((sum, { state }) => sum + state.weight, 0),
    { isFoundAnew: false },
  );
  private readonly loads = new Recent<number>(MOST_PEOPLE, () => 1, { isFoundAnew: false });
  /** Who is put out by mistake, and asked again, may have a change from before on their phone. */
  private readonly formerStays = new Recent<Stay>(MOST_PEOPLE, () => 1, { isFoundAnew: false });
  private lastLoad: number;

  constructor(private readonly documents: Documents) {
    // Phones know what was there before this process.
    this.lastLoad = documents.version;
    documents.onCommit((changes) => {
      for (const { path, before, after } of changes) {
        if (!after) this.former.delete(path);
        if (before && !after && isMembership(path))
          this.formerStays.set(path, { from: before.created, until: documents.version });
        if (!before || !after || before.text.length > LONGEST || !(isItemPath(path) || isFolderPath(path))) continue;
        // No phone has it, and whoever has written it goes on.
        if (before.updated > this.lastLoad && before.writer === after.writer) continue;
        const states = this.former.get(path) ?? [];
        const kept = states.length < MOST_OF_ONE ? states : states.filter((_, at) => at % 2 === 0);
        this.former.set(path, [...kept, { state: before.unread, until: after.updated }]);
      }
    });
  }

  noteLoad(uid: string): void {
    this.lastLoad = this.documents.version;
    this.loads.set(uid, this.lastLoad);
  }

  /** By a change of this moment. Null: nobody else has changed it since, as far as that is still known. */
  of(path: string, uid: string, moment: number): Plain | null {
    const loaded = this.loads.get(uid) ?? 0;
    const isKnown = ({ updated, writer }: StoredDocument) =>
      updated <= moment * 1000 && (updated <= loaded || writer === uid);
    const now = this.documents.get(path);
    if (!now || isKnown(now)) return null;
    // By what becomes of a text with a thousand guesses, others would find out what was taken out of it before they came.
    const stays = this.staysOf(uid, `goals/${folderIdIn(path)}`);
    const states = (this.former.get(path) ?? [])
      .filter(({ state, until }) => stays.some((stay) => until > stay.from && state.updated < stay.until))
      .map(({ state }) => state);
    return (states.findLast(isKnown) ?? states[0])?.unread.plain ?? null;
  }

  private staysOf(uid: string, folder: string): Stay[] {
    const until = Number.POSITIVE_INFINITY;
    if (this.documents.look(folder)?.userId === uid) return [{ from: 0, until }];
    const place = `${folder}/users/${uid}`;
    const member = this.documents.get(place);
    return [this.formerStays.get(place) ?? [], member ? { from: member.created, until } : []].flat();
  }
}
