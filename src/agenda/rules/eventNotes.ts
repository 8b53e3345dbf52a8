import type { EventDraftItem } from '../records';

/** Two bars alone are the person's own. */
const MARK = /\s*\|\|(#[\da-f]{3,8}\b|$)/gi;

interface Words {
  attendees: string;
  createdBy: string;
}

/** Phone calendars know neither guests nor colours of ours: both stand in the notes, the colour last. */
export function notesForPhone(
  { notes = '', attendees = [], organizer = '' }: EventDraftItem,
  color: string | undefined,
  words: Words,
): string {
  const own = notes.replace(MARK, '').trimEnd();
  const guests = attendees.map(({ email }) => email).join(', ');
  const invitation = `\n\n${words.attendees}: ${guests}\n\n${words.createdBy}: ${organizer}`;
  return `${own}${guests && invitation}\n\n||${color ?? ''}`;
}

/** The two lines above, in whatever language they were written. */
const INVITATION = /(^|\n\n)[^\n:]+: ([^\s,]+@[^\n]*)\n\n[^\n:]+:([^\n]*)\s*$/;

/** Of an event's notes what the person wrote. */
export const ownNotes = (notes = ''): string => notes.replace(MARK, '').replace(INVITATION, '').trim();

/** For reading: with the two lines, if somebody else comes. */
export function notesToRead(notes = ''): string {
  const text = notes.replace(MARK, '').trim();
  const [invitation = ''] = INVITATION.exec(text) ?? [];
  return /@[^\n]*@/.test(invitation) ? text : ownNotes(notes);
}

/** With guests and organizer as the two lines name them. Nobody knows the ids of these guests. */
export function withGuestsOfNotes(draft: EventDraftItem, notes: string): EventDraftItem {
  const [, , guests, organizer = ''] = INVITATION.exec(notes.replace(MARK, '').trim()) ?? [];
  if (!guests) return draft;
  const named = guests.split(',').map((address) => ({ id: '', name: '', email: address.trim() }));
  const attendees = new Map([...named, ...(draft.attendees ?? [])].map((guest) => [guest.email, guest]));
  return { ...draft, attendees: [...attendees.values()], organizer: organizer.trim() };
}

/** What stands in the calendar, with other words, guests or colour. What isn't given stays, line by line. */
export function changedNotes(
  before: string,
  changes: { notes?: string; color?: string; guests?: EventDraftItem },
  words: Words,
): string {
  const text = before.replace(MARK, '').trimEnd();
  const [invitation = ''] = INVITATION.exec(text) ?? [];
  const own = changes.notes ?? text.slice(0, text.length - invitation.length);
  const mark = changes.color ? `\n\n||${changes.color}` : (before.match(MARK)?.at(-1) ?? '');
  if (!changes.guests) return `${own.trimEnd()}${invitation && `\n\n${invitation.trim()}`}${mark}`;
  const invited = notesForPhone({ ...changes.guests, notes: own }, undefined, words).replace(MARK, '');
  return `${invited}${mark}`;
}
