import type { EventDraftItem } from '../records';

// Notes come from anybody's calendar, at any length: all of this takes time in proportion.

/** Two bars alone are the person's own. */
const MARK = /\|\|(?:#[\da-f]{3,8}\b|$)/gi;

const withoutMarks = (notes: string): string =>
  notes
    .split(MARK)
    .map((part, at, parts) => (at < parts.length - 1 ? part.trimEnd() : part))
    .join('');

/** With the space in front of it. */
function lastMark(notes: string): string {
  const mark = [...notes.matchAll(MARK)].at(-1);
  return mark ? notes.slice(notes.slice(0, mark.index).trimEnd().length, mark.index + mark[0].length) : '';
}

interface Words {
  attendees: string;
  createdBy: string;
}

/** How the two lines begin in each language of the app. Other apps' notes have lines like these, too. */
const ATTENDEES =
  'Attendees|المشاركون|Teilnehmende|Participantes|Participants|Partecipanti|参加者|Участники|Katılımcılar|参与者';
const CREATED_BY =
  'Created by|من إنشاء|Erstellt von|Creado por|Créé par|Creato da|作成者|Criado por|Автор|Oluşturan|创建者';
const GUESTS_LINE = new RegExp(`^(?:${ATTENDEES}): ([^\\n]+)$`);
/** The name begins behind all colons: of a hundred thousand each could else be a part of it, which takes ten seconds to try. */
const ORGANIZER_LINE = new RegExp(`^(?:${CREATED_BY})[:：]+(?![:：])([^\\n]*)$`);

type Guest = NonNullable<EventDraftItem['attendees']>[number];

/** Who shares no more than a folder doesn't know the other's address. */
const nameOfGuest = ({ name, email }: Guest): string => email || name;

/** Phone calendars know neither guests nor colours of ours: both stand in the notes, the colour last. */
export function notesForPhone(
  { notes = '', attendees = [], organizer = '' }: EventDraftItem,
  color: string | undefined,
  words: Words,
): string {
  const own = withoutMarks(notes).trimEnd();
  const guests = attendees.map(nameOfGuest).filter(Boolean).join(', ');
  const invitation = `\n\n${words.attendees}: ${guests}\n\n${words.createdBy}: ${organizer}`;
  return `${own}${guests && invitation}\n\n||${color ?? ''}`;
}

interface Invitation {
  /** What stands before it. */
  own: string;
  lines: string;
  guests: string;
  organizer: string;
}

/** Finds the two lines of `notesForPhone`, in whatever language they were written. */
function invitationIn(notes: string): Invitation | null {
  const text = withoutMarks(notes).trimEnd();
  const end = text.lastIndexOf('\n\n');
  const start = end > 0 ? text.lastIndexOf('\n\n', end - 1) : -1;
  const [, guests] = GUESTS_LINE.exec(text.slice(start < 0 ? 0 : start + 2, Math.max(end, 0))) ?? [];
  const [, organizer] = ORGANIZER_LINE.exec(text.slice(end + 2)) ?? [];
  if (guests === undefined || organizer === undefined) return null;
  const own = text.slice(0, Math.max(start, 0));
  return { own, lines: text.slice(own.length).trim(), guests, organizer: organizer.trim() };
}

/** Earlier versions left one for everybody without an address. */
const GAPS = /, *(?=,|\n|$)/g;

/** Of an event's notes what the person wrote. */
export const ownNotes = (notes = ''): string => (invitationIn(notes)?.own ?? withoutMarks(notes)).trim();

/** For reading: with the two lines, if somebody else comes. */
export function notesToRead(notes = ''): string {
  const { own = '', lines = '', guests = '' } = invitationIn(notes) ?? {};
  return guests.includes(',') ? `${own}\n\n${lines.replace(GAPS, '')}`.trim() : ownNotes(notes);
}

/** With guests and organizer as the two lines name them. Nobody knows the ids of these guests. */
export function withGuestsOfNotes(draft: EventDraftItem, notes: string): EventDraftItem {
  const invitation = invitationIn(notes);
  if (!invitation) return draft;
  const guests = invitation.guests.replace(GAPS, '').split(', ');
  const named = guests.map((guest) => ({ id: '', name: guest, email: guest.includes('@') ? guest : '' }));
  const attendees = new Map([...named, ...(draft.attendees ?? [])].map((guest) => [nameOfGuest(guest), guest]));
  return { ...draft, attendees: [...attendees.values()], organizer: invitation.organizer };
}

/** What stands in the calendar, with other words, guests or colour. What isn't given stays, line by line. */
export function changedNotes(
  before: string,
  changes: { notes?: string; color?: string; guests?: EventDraftItem },
  words: Words,
): string {
  const invitation = invitationIn(before);
  const own = changes.notes ?? invitation?.own ?? withoutMarks(before);
  const mark = changes.color ? `\n\n||${changes.color}` : lastMark(before);
  if (!changes.guests) return `${own.trimEnd()}${invitation ? `\n\n${invitation.lines}` : ''}${mark}`;
  const invited = withoutMarks(notesForPhone({ ...changes.guests, notes: own }, undefined, words));
  return `${invited}${mark}`;
}
