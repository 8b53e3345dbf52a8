import type { Find, Look } from '../access/caller';
import { isMember } from '../access/people';
import type { Backend } from '../Backend';
import type { Change } from '../store/documents';
import { evidenceIn } from '../store/evidence';
import type { Write } from '../store/writes';

interface Together {
  writer: string;
  /** All that the same commit changes. */
  changes: readonly Change[];
  /**
   * What stood in another place before it. Each is told once: an item comes from a place of its own, and hundreds from one
   * would each be compared with all that lay there.
   */
  lookBefore: Look;
  look: Look;
  find: Find;
  /** For what may be left open. Whoever writes would else learn by a refusal how much there was to look at. */
  aside: { look: Look; find: Find };
  /** Each is looked for once: hundreds of tasks may name the same people, and one thousands that somebody has made up. */
  isMember(folderId: string, uid: string): boolean;
}

/** Stored together with what a person writes, and in their name: it counts, and is told, like one of theirs. */
export function correctWrites(
  { documents }: Pick<Backend, 'documents'>,
  correctionOf: (change: Change, together: Together) => Write | Write[] | null,
): void {
  /** What it brings back is no change of theirs that it would have to take back. */
  let isCorrecting = false;
  documents.onCommit((changes, writer) => {
    if (!writer || isCorrecting) return;
    const lookBefore = lookingBefore(changes, documents.look);
    const evidence = evidenceIn(documents);
    const members = new Map<string, boolean>();
    const together: Together = {
      writer,
      changes,
      lookBefore,
      ...evidence,
      aside: evidenceIn(documents),
      isMember(folderId, uid) {
        const name = `${folderId}/${uid}`;
        const isIn = members.get(name) ?? isMember(evidence.look, folderId, uid);
        members.set(name, isIn);
        return isIn;
      },
    };
    const writes = changes.flatMap((change) => correctionOf(change, together) ?? []);
    if (!writes.length) return;
    isCorrecting = true;
    try {
      documents.commit(writes, { writer, isCorrection: true });
    } finally {
      isCorrecting = false;
    }
  });
}

function lookingBefore(changes: readonly Change[], look: Look): Look {
  const told = new Set<string>();
  return (place) => {
    if (told.has(place)) return null;
    told.add(place);
    const change = changes.find((each) => each.path === place);
    return change ? (change.before?.plain ?? null) : look(place);
  };
}
