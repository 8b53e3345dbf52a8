export interface Meeting {
  /** The same for the same meeting, so that calendars keep it once. */
  id: string;
  start: number;
  minutes: number;
  title: string;
  details: string;
  link?: string;
  organizer: Attendee;
  attendees: Attendee[];
  madeAt: number;
}

interface Attendee {
  name: string;
  email: string;
}

/** One event as an iCalendar file (RFC 5545). */
export function calendarFile(meeting: Meeting): string {
  const { id, start, minutes, title, details, link, organizer, attendees, madeAt } = meeting;
  const guest = ({ name, email }: Attendee) =>
    `ATTENDEE;RSVP=TRUE;ROLE=REQ-PARTICIPANT;PARTSTAT=ACCEPTED;CN=${quoted(name)}:mailto:${email}`;
  return [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Norim//Calendar//EN',
    'CALSCALE:GREGORIAN',
    'BEGIN:VEVENT',
    `UID:${id}`,
    `DTSTAMP:${timeText(madeAt)}`,
    `DTSTART:${timeText(start)}`,
    `DURATION:PT${minutes}M`,
    `SUMMARY:${escaped(title)}`,
    `DESCRIPTION:${escaped(details)}`,
    ...(link ? [`URL:${link}`] : []),
    'STATUS:CONFIRMED',
    'X-MICROSOFT-CDO-BUSYSTATUS:BUSY',
    `ORGANIZER;CN=${quoted(organizer.name)}:mailto:${organizer.email}`,
    ...attendees.map(guest),
    'END:VEVENT',
    'END:VCALENDAR',
  ]
    .map((line) => `${folded(line)}\r\n`)
    .join('');
}

const timeText = (moment: number) => new Date(moment).toISOString().replace(/[-:]|\.\d+/g, '');

const escaped = (text: string) =>
  text
    .replace(/[\\;,]/g, '\\$&')
    .replace(/\r\n?|\n/g, '\\n')
    .replace(/\p{Cc}/gu, '');

/** Parameters can't hold quotes or line breaks at all. */
const quoted = (text: string) => `"${text.replace(/["\p{Cc}]/gu, ' ')}"`;

/** Lines hold at most 75 bytes; what follows is set in by a space. No character may be cut. */
function folded(line: string): string {
  let [text, bytes] = ['', 0];
  for (const character of line) {
    const size = Buffer.byteLength(character);
    if (bytes + size > 75) [text, bytes] = [`${text}\r\n `, 1];
    text += character;
    bytes += size;
  }
  return text;
}
