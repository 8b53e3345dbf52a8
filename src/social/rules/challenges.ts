import type { Milliseconds } from '@/agenda/records';
import { DAY, dayNumber, localDay } from '@/dates/rules/days';
import type { ChallengeEntry, ChallengeRecord, ChallengeTask } from '../records';

const HOUR = DAY / 24;
const DAYS_TO_JOIN = 3;

/** For each day its tasks. Some stored lists have empty places. */
export type ChallengeDays = (ChallengeTask | null)[][];

export function deserializeTasks(tasks: ChallengeEntry['tasks'] | null | undefined): ChallengeDays {
  return (typeof tasks === 'string' ? JSON.parse(tasks || '[]') : tasks) ?? [];
}

const startOfDay = (moment: Milliseconds): Milliseconds => new Date(moment).setHours(0, 0, 0, 0);

/** Days since the one of joining began, with their parts. */
export const getChallengeDay = ({ dateJoined }: Pick<ChallengeEntry, 'dateJoined'>, now: Milliseconds): number =>
  (now - startOfDay(dateJoined)) / DAY;

/** The day of joining is the first; the next one begins at midnight. */
export const whichChallengeDayIsThis = (
  { dateJoined }: Pick<ChallengeEntry, 'dateJoined'>,
  now: Milliseconds,
): number => localDay(now) - localDay(dateJoined) + 1;

export function getTotalTasksLeftForToday(entry: ChallengeEntry, now: Milliseconds): ChallengeTask[] {
  const today = whichChallengeDayIsThis(entry, now);
  const isOpen = (task: ChallengeTask | null): task is ChallengeTask => task?.progress === 0 && task.day === today;
  return deserializeTasks(entry.tasks).flat().filter(isOpen);
}

/** Those that nothing was ticked in yesterday or today. */
export const getMissedChallenges = (entries: readonly ChallengeEntry[], now: Milliseconds): ChallengeEntry[] =>
  entries.filter(({ challengeId, lastUpdatedDate }) => {
    const last = dayNumber(lastUpdatedDate);
    return !!challengeId && last !== null && localDay(now) - last >= 2;
  });

export interface ChallengeProgress {
  currentProgress: number;
  requiredProgress: number;
  /** From 0 to 1. */
  totalProgress: number;
  isChallengeCompleted: boolean;
}

/** Empty places ask for a task, too, and are never done. */
export function getChallengeProgress({ tasks }: Pick<ChallengeEntry, 'tasks'>): ChallengeProgress {
  const all = deserializeTasks(tasks).flat();
  const currentProgress = all.filter((task) => task?.progress === 1).length;
  const totalProgress = all.length ? currentProgress / all.length : 0;
  return {
    currentProgress,
    requiredProgress: all.length,
    totalProgress,
    isChallengeCompleted: totalProgress === 1,
  };
}

export interface ChallengeInfo {
  /** In days. */
  challengeDuration: number;
  /** In whole hours, to the midnight before the start. */
  challengeStartsIn: number;
  hasChallengeStartedYet: boolean;
  /** In hours; empty before the start. */
  timeLeftToJoin: number | '';
}

export function getChallengeInfo({ tasks, startDate = 0 }: ChallengeRecord, now: Milliseconds): ChallengeInfo {
  const challengeStartsIn = Math.trunc((startOfDay(startDate) - now) / HOUR);
  const hasChallengeStartedYet = challengeStartsIn <= 0;
  return {
    challengeDuration: deserializeTasks(tasks).length,
    challengeStartsIn,
    hasChallengeStartedYet,
    timeLeftToJoin: hasChallengeStartedYet ? (startDate + DAYS_TO_JOIN * DAY - now) / HOUR : '',
  };
}
