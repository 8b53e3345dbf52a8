import type { EventDraftItem } from '../records';

/** Two bars alone are the person's own. */
const MARK = /\s*\|\|(#[\da-f]{3,8}\b|$)/gi;

/** Phone calendars know neither guests nor colours of ours: both stand in the notes, the colour last. */
export function notesForPhone(
  { notes = '', attendees = [], organizer = '' }: EventDraftItem,
  color: string | undefined,
  words: { attendees: string; createdBy: string },
): string {
  const own = notes.replace(MARK, '').trimEnd();
  const guests = attendees.map(({ email }) => email).join(', ');
  const invitation = `\n\n${words.attendees}: ${guests}\n\n${words.createdBy}: ${organizer}`;
  return `${own}${guests && invitation}\n\n||${color ?? ''}`;
}

/** The two lines above, in whatever language they were written. */
const INVITATION = /(^|\n\n)[^\n:]+: [^\s,]+@[^\n]*\n\n[^\n:]+:[^\n]*\s*$/;

/** Of an event's notes what the person wrote. */
export const ownNotes = (notes = ''): string => notes.replace(MARK, '').replace(INVITATION, '').trim();

/** For reading: with the two lines, if somebody else comes. */
export function notesToRead(notes = ''): string {
  const text = notes.replace(MARK, '').trim();
  const [invitation = ''] = INVITATION.exec(text) ?? [];
  return /@[^\n]*@/.test(invitation) ? text : ownNotes(notes);
}
