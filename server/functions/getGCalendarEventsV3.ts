/*
 * Turns a requested time range into a list of calendar events by one of two paths. Callers asking
 * about themselves get what their stored Google integration yields; for anyone else the link is
 * checked first, then bare busy times are dressed up as events.
 */
import { DAY } from '@/dates/rules/days';
import { areLinked } from '../access/askData';
import type { Plain } from '../access/caller';
import { type GoogleEvent, googleEvents } from '../outside/google';
import { Refusal } from '../Refusal';
import { forSignedIn } from './BackendFunction';
import { busyTimes } from './busyTimes';
import { momentIn, numberIn } from './requests';

const MOST_DAYS = 400;
const MOST_EVENTS = 300;

/** The person's own Google events, or, in the same form, when a linked person is busy. */
export const getGCalendarEventsV3 = forSignedIn(
  async (request, call): Promise<GoogleEvent[]> => {
    const { caller, data } = call;
    const [start, end] = [momentIn(request.minTime), momentIn(request.maxTime)];
    // Negated because comparisons with NaN are false: an unreadable moment that came out as NaN
    // would end here too, before toISOString could throw on it.
    if (!(end - start <= MOST_DAYS * DAY)) return [];
    const limit = limitIn(request);
    const uid = String(request.userId || caller.uid);
    if (uid === caller.uid) {
      const integrations = await data.read(`users/${uid}/private/integrations`);
      const range = { from: new Date(start).toISOString(), to: new Date(end).toISOString(), limit };
      return googleEvents(call, integrations?.gObject, range);
    }
    if (!(await areLinked(data, caller.uid, uid)))
      throw new Refusal(403, 'You share no folder or team with this person');
    // The key joins both uids, so one caller's requests about two people fall under separate keys.
    call.limits.demand('busyTimes', `${caller.uid} ${uid}`);
    const busy = await busyTimes(call, uid, { start, end });
    return busy.slice(0, limit).map((time) => ({
      id: `busy_${time.start}_${time.end}`,
      summary: 'Busy',
      start: { dateTime: new Date(time.start).toISOString() },
      end: { dateTime: new Date(time.end).toISOString() },
    }));
  },
  { isAboutOthers: true },
);

/**
 * A limit read as 0 or NaN becomes 300, 50 stays 50, and 1000 is cut to 300.
 */
export const limitIn = ({ limit }: Plain): number => Math.min(numberIn(limit) || MOST_EVENTS, MOST_EVENTS);
