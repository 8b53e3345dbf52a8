import type { Milliseconds } from '@/agenda/records';
import { DAY, MINUTE } from '@/dates/rules/days';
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
  /** Tells only who came from the same network. */
  origin?: string;
  /** The owner has given it back, and it still counts for who has booked it. */
  isFreed?: boolean;
}

export const BOOKINGS = 'backend_bookings';

/** With one person, of times to come: others want to meet them, too. */
const MOST_OF_VISITOR = 10;
/**
 * Anybody may have thousands of addresses. So one network has at most thirty hours of a week, which leaves others the
 * most of it.
 */
const MOST_OF_NETWORK = 30 * 60 * MINUTE;
const HALF_A_WEEK = 3.5 * DAY;

/** The page on which an owner frees a booked time. Whoever knows the booking's id may: only the owner's mail has it. */
export const FREE_TIME = '/freeTime';

async function bookingsOf(data: Reads, ownerId: string) {
  const found = await data.find({ collection: BOOKINGS, where: [['ownerId', '==', ownerId]] });
  return found.map(({ path, data: booking }) => ({ path, ...(booking as unknown as BookingRecord) }));
}

export async function bookedTimes(data: Reads, ownerId: string, range: BusyTime): Promise<BusyTime[]> {
  const bookings = await bookingsOf(data, ownerId);
  return bookings.filter((booking) => isTaking(booking, range));
}

const isTaking = ({ start, end, isFreed }: BookingRecord, range: BusyTime): boolean =>
  !isFreed && end > range.start && start < range.end;

/** Gives the booking's id; null if somebody has the time already. */
export async function keepTime(change: Change, booking: BookingRecord, now: number): Promise<string | null> {
  const bookings = await bookingsOf(change, booking.ownerId);
  if (bookings.some((each) => isTaking(each, booking))) return null;
  for (const { path, end } of bookings) if (end <= now) change.remove(path);
  const mailbox = mailboxOf(booking.visitor);
  const own = bookings.filter(({ end, visitor }) => end > now && mailboxOf(visitor) === mailbox);
  if (own.length >= MOST_OF_VISITOR)
    throw new Refusal(400, 'You have booked many times already. Please write to this person for more.');
  const isNear = ({ origin, start }: BookingRecord) =>
    origin === booking.origin && Math.abs(start - booking.start) < HALF_A_WEEK;
  if (takenBy([...bookings.filter(isNear), booking]) > MOST_OF_NETWORK)
    throw new Refusal(400, 'Many times around this one are booked from your network. Please choose another week.');
  return change.add(BOOKINGS, { ...booking });
}

/** With what lies between two of them if nobody else can meet there. */
function takenBy(bookings: BusyTime[]): Milliseconds {
  const all = bookings.sort((a, b) => a.start - b.start);
  return all.reduce((sum, { start, end }, at) => {
    const length = end - start;
    const untilNext = (all[at + 1]?.start ?? Number.POSITIVE_INFINITY) - start;
    return sum + (untilNext < 2 * length ? Math.max(length, untilNext) : length);
  }, 0);
}

export async function hasBooked(data: Reads, { ownerId, visitor, start }: BookingRecord): Promise<boolean> {
  const bookings = await bookingsOf(data, ownerId);
  return bookings.some((each) => each.visitor === visitor && each.start === start && !each.isFreed);
}

const pathOf = (id: string): string | null => (isId(id) ? `${BOOKINGS}/${id}` : null);

/** How many other times were booked from the same network. Null: nobody has it any more. */
export async function bookedBeside(data: Reads, id: string): Promise<number | null> {
  const path = pathOf(id);
  const booking = path && ((await data.read(path)) as BookingRecord | null);
  if (!booking || booking.isFreed) return null;
  return (await bookedWith(data, booking)).length - 1;
}

const bookedWith = async (data: Reads, { ownerId, origin }: BookingRecord) =>
  (await bookingsOf(data, ownerId)).filter((each) => origin && each.origin === origin && !each.isFreed);

/** `isForAll`: with all others that were booked from the same network. */
export async function freeTime(data: Data, id: string, isForAll: boolean): Promise<void> {
  const path = pathOf(id);
  if (!path) return;
  await data.change(async (change) => {
    const booking = isForAll && ((await change.read(path)) as BookingRecord | null);
    if (!booking) return change.remove(path);
    for (const each of await bookedWith(change, booking)) change.merge(each.path, { isFreed: true });
  });
}
