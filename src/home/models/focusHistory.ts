import { FieldValue, firestore } from '@/data/backend';
import { dayText, localDay } from '@/dates/rules/days';
import { reported } from '@/report';
import { store } from '@/store/store';
import type { FocusDay } from '../rules/focusDays';

const MOST_DAYS = 20;

const history = () => firestore().collection(`users/${store.userId}/focus_history`);

/** One stretch of focus, which has just ended. */
export function recordFocus(seconds: number): void {
  if (seconds <= 0 || !store.userId) return;
  const now = Date.now();
  const day = dayText(localDay(now));
  const change = {
    totalTimeInSeconds: FieldValue.increment(seconds),
    dateCreated: now,
    dateCreatedFormatted: day,
    sessions: FieldValue.arrayUnion({ totalSeconds: seconds, timeLogged: now }),
  };
  history().doc(day).set(change, { merge: true }).catch(reported('recording a focus session'));
}

/** The stored total may count a session twice of which only the reply was lost; the list names each once. */
const secondsIn = (sessions: { totalSeconds: number }[] = []): number =>
  sessions.reduce((sum, { totalSeconds }) => sum + totalSeconds, 0);

/** The latest days first. */
export async function readFocusHistory(): Promise<FocusDay[]> {
  const { docs } = await history().orderBy('dateCreated', 'desc').limit(MOST_DAYS).get();
  return docs.map((each) => ({ day: each.id, seconds: secondsIn(each.get('sessions')) }));
}
