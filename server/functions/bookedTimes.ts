import { isId } from '../access/people';
import { Refusal } from '../Refusal';
import { mailboxOf } from '../store/address';
import type { Change, Data, Reads } from '../store/Data';
import type { BusyTime } from './busyTimes';

/**
 * `backend_bookings/{id}`: half an hour that a visitor has booked. Nobody else gets it, whether or not the owner has
 * put the meeting into a calendar, until it has passed or the owner frees it.
 */
interface BookingRecord extends BusyTime {
  ownerId: string;
  /** The visitor's proven address. */
  visitor: string;
}

export const BOOKINGS = 'backend_bookings';

/** With one person, of times to come: others want to meet them, too. */
const MOST_OF_VISITOR = 10;

/** The page on which an owner frees a booked time. Whoever knows the booking's id may: only the owner's mail has it. */
export const FREE_TIME = '/freeTime';

async function bookingsOf(data: Reads, ownerId: string) {
  const found = await data.find({ collection: BOOKINGS, where: [['ownerId', '==', ownerId]] });
  return found.map(({ path, data: booking }) => ({ path, ...(booking as unknown as BookingRecord) }));
}

export async function bookedTimes(data: Reads, ownerId: string, range: BusyTime): Promise<BusyTime[]> {
  const bookings = await bookingsOf(data, ownerId);
  return bookings.filter(({ start, end }) => end > range.start && start < range.end);
}

/** Gives the booking's id; null if somebody has the time already. */
export async function keepTime(change: Change, booking: BookingRecord, now: number): Promise<string | null> {
  const bookings = await bookingsOf(change, booking.ownerId);
  if (bookings.some(({ start, end }) => end > booking.start && start < booking.end)) return null;
  for (const { path, end } of bookings) if (end <= now) change.remove(path);
  const mailbox = mailboxOf(booking.visitor);
  const own = bookings.filter(({ end, visitor }) => end > now && mailboxOf(visitor) === mailbox);
  if (own.length >= MOST_OF_VISITOR)
    throw new Refusal(400, 'You have booked many times already. Please write to this person for more.');
  return change.add(BOOKINGS, { ...booking });
}

export async function hasBooked(data: Reads, { ownerId, visitor, start }: BookingRecord): Promise<boolean> {
  return (await bookingsOf(data, ownerId)).some((each) => each.visitor === visitor && each.start === start);
}

const pathOf = (id: string): string | null => (isId(id) ? `${BOOKINGS}/${id}` : null);

export async function isBooked(data: Reads, id: string): Promise<boolean> {
  const path = pathOf(id);
  return !!path && !!(await data.read(path));
}

export async function freeTime(data: Data, id: string): Promise<void> {
  const path = pathOf(id);
  if (path) await data.change(async (change) => change.remove(path));
}
