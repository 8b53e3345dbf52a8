import type { Candidate, Find, Take } from './Data';

/** For what searches find, as people may have stored any number, as long as they like. Several may share one. */
export interface Room {
  /** So many are left for it. */
  letters: number;
  /** What each writer has of it. */
  shares?: Map<string | null, number>;
}

/** What has no room is left out. `lettersOf`: for how many each document counts; `writerOf`: in whose share. */
export function filling(
  roomFor: (document: Candidate, letters: number) => Room | undefined,
  lettersOf = ({ lettersToRead }: Candidate) => lettersToRead,
  writerOf = ({ writer }: Candidate) => writer,
): Required<Pick<Find, 'taking'>> {
  const taken: [room: Room, writer: string | null, letters: number][] = [];
  const count = (room: Room, writer: string | null, letters: number) => {
    room.letters -= letters;
    room.shares?.set(writer, (room.shares.get(writer) ?? 0) + letters);
  };
  const take: Take = (document, isFound) => {
    const writer = writerOf(document);
    const letters = lettersOf(document);
    const room = roomFor(document, letters);
    if (!room || !isFound(document)) return false;
    count(room, writer, letters);
    taken.push([room, writer, letters]);
    return true;
  };
  return {
    taking() {
      for (const [room, writer, letters] of taken.splice(0)) count(room, writer, -letters);
      return take;
    },
  };
}

export const upTo = (room: Room, least = 0) =>
  filling(
    (_, letters) => (letters <= room.letters ? room : undefined),
    ({ lettersToRead }) => Math.max(lettersToRead, least),
  );
