import type { Milliseconds } from '@/agenda/records';
import type { DayOf } from '@/dates/rules/days';
import type { PointFields } from '../records';

const COUNTERS = {
  diary: 'totalDiariesAdded',
  task: 'totalTasksDone',
  goal: 'totalGoalsCreatedOrJoined',
  reading: 'totalReadingsAdded',
  photo: 'totalInspirationBoardAdditions',
  routine: 'totalRoutinesCheckins',
  complete_goal: 'totalGoalsCompleted',
  signup: 'signupBonus',
  experience_post: 'totalExperiencePosts',
  motivational_post: 'totalMotivationalPosts',
  article_post: 'totalArticlePosts',
  answer_question_posts: 'totalAnswersForPosts',
  post_likes: 'postLikesReceived',
} satisfies Record<string, keyof PointFields>;

/** What points are given for. Any other text counts as a folder interaction. */
export type PointsKind = keyof typeof COUNTERS | (string & {});

/** Which counter an award raises by one; taking points away raises none. */
export function counterOf(kind: PointsKind, points: number): keyof PointFields | null {
  if (points <= 0) return null;
  return Object.hasOwn(COUNTERS, kind) ? COUNTERS[kind as keyof typeof COUNTERS] : 'totalGoalInteractions';
}

/** More than this in a day, and the next award is not given. One award may carry the day past it. */
const ENOUGH_FOR_A_DAY = 100;

/** How an award finds the day's total: as one that goes on, as one of a day gone by, or as one that is full. */
export function dayTotal(
  { lastUpdatedPoints, todaysTotalPoints = 0 }: PointFields,
  now: Milliseconds,
  dayOf: DayOf,
): 'open' | 'of another day' | 'full' {
  if (lastUpdatedPoints && dayOf(lastUpdatedPoints) !== dayOf(now)) return 'of another day';
  return todaysTotalPoints > ENOUGH_FOR_A_DAY ? 'full' : 'open';
}
