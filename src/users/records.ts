import type { Day, Milliseconds } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { RoutineRecord } from '@/habits/records';
import type { LabelRecord } from '@/tasks/records';

/** Raised together by each award: on the user, on their day, and on folder membership. */
export interface PointFields {
  totalPoints?: number;
  todaysTotalPoints?: number;
  lastUpdatedPoints?: Milliseconds;
  currentBadge?: string;
  signupBonus?: number;
  totalDiariesAdded?: number;
  totalTasksDone?: number;
  totalGoalsCreatedOrJoined?: number;
  totalReadingsAdded?: number;
  totalInspirationBoardAdditions?: number;
  totalRoutinesCheckins?: number;
  totalGoalsCompleted?: number;
  totalExperiencePosts?: number;
  totalMotivationalPosts?: number;
  totalArticlePosts?: number;
  totalAnswersForPosts?: number;
  postLikesReceived?: number;
  totalGoalInteractions?: number;
}

/** users/{uid}. Fields but the account's own exist only once something has written them. */
export interface UserRecord extends PointFields {
  /** The uid, added on reading. */
  id: string;
  firebaseUID?: string;
  /** The account's, added on reading; of others only where they have told it. Records don't hold it. */
  email?: string;
  name?: string;
  dateJoined?: Milliseconds;
  lastLogin?: Milliseconds;
  webLoginTime?: Milliseconds;
  deletedOn?: Milliseconds;
  /** A throw-away account. */
  isDemo?: boolean;
  isShowCompactVersion?: boolean;
  isDarkMode?: boolean;
  OS?: string;
  aboutMe?: string;
  profilePic?: string | null;
  profileCoverPic?: string | null;
  whatIWantToAchieve?: string[];
  isEnrolledInNewsLetter?: boolean;

  lastActiveTime?: Milliseconds;
  lastActiveFormattedDay?: Day;
  /** The same moment's day in UTC. */
  lastActiveUTC?: Day;
  /** As in "Europe/Berlin". */
  timezone?: string;
  /** Minutes, UTC minus local time. */
  timezoneOffset?: number;
  currentAppVersion?: string | null;

  totalRubies?: number;
  totalGoals?: number;
  totalRoutines?: number;
  totalJoinedGoals?: number;
  totalReminders?: number;
  totalProfileVisits?: number;

  categories?: UserCategoryRecord[];
  routineRankings?: RoutineRankingItem[];
  /** By the event's id in the phone's calendar. */
  userEvents?: Record<string, UserEventInfo>;
  goalInterests?: string[];
  completedChallenges?: { id: string; title: string }[];

  teamIds?: string[];
  teamUsage?: number;
  teamName?: string;
  workspaceIds?: string[];
  defaultWorkspaceId?: string;

  /** Set by the backend only, as the next two. */
  isAdmin?: boolean;
  /** The product's own account. */
  isNorim?: boolean;
  hasSeenInspirationWall?: boolean;
}

/** The signed-in person: their record with what only they may read. */
export type CurrentUser = UserRecord & PrivateUserFields;

/** users/{uid}/private/integrations */
export interface PrivateUserFields {
  /** The Google Calendar grant. */
  gObject?: { refresh_token?: string } | null;
  calendlyCode?: string | null;
  calendlyUser?: string | null;
  /** Calendly's whole reply, as JSON text. */
  calendalyObj?: string | null;
  fcmToken?: string | null;
  expoToken?: string | null;
  /** What the phone speaks that takes the messages: "en", "pt". */
  language?: string;
  /** They have just proven their address, and haven't said yet whether they know who reads along. */
  hasOnlookers?: boolean | null;
  lastSeenPostId?: string;
}

/** Who sees what a person writes. */
export interface Onlookers {
  people: Onlooker[];
  /** Titles of the person's folders that anybody can open. */
  openFolders: string[];
}

export interface Onlooker extends Pick<UserRecord, 'id' | 'name' | 'profilePic'> {
  /** Titles of those that they share with the person. */
  folders: string[];
  isInTeam: boolean;
}

export const PRIVATE_USER_FIELDS = [
  'gObject',
  'calendlyCode',
  'calendlyUser',
  'calendalyObj',
  'fcmToken',
  'expoToken',
] as const satisfies (keyof PrivateUserFields)[];

/** Raised by awards, which others may give. */
export const POINT_COUNTERS = [
  'totalPoints',
  'todaysTotalPoints',
  'signupBonus',
  'totalDiariesAdded',
  'totalTasksDone',
  'totalGoalsCreatedOrJoined',
  'totalReadingsAdded',
  'totalInspirationBoardAdditions',
  'totalRoutinesCheckins',
  'totalGoalsCompleted',
  'totalExperiencePosts',
  'totalMotivationalPosts',
  'totalArticlePosts',
  'totalAnswersForPosts',
  'postLikesReceived',
  'totalGoalInteractions',
] as const satisfies (keyof PointFields)[];

/**
 * What a profile tells others, with all that they may raise there. The rest is its person's own: aims, categories, whom
 * they know.
 */
export const PROFILE_FIELDS = [
  'firebaseUID',
  'name',
  'aboutMe',
  'profilePic',
  'profileCoverPic',
  'isDemo',
  'isNorim',
  'dateJoined',
  'deletedOn',
  // By these others find out which day it is for them.
  'timezone',
  'timezoneOffset',
  ...POINT_COUNTERS,
  'lastUpdatedPoints',
  'currentBadge',
  'totalRubies',
  'totalProfileVisits',
] as const satisfies (keyof UserRecord)[];

export type UserCategoryRecord = LabelRecord;

export interface RoutineRankingItem {
  /** The habit's. */
  id: string;
  index: number;
}

/** A person's record has room for so many, and the copies of older events know the same. */
export const MOST_EVENTS_NOTED = 1000;

export interface UserEventInfo {
  bgColors: string | null;
  categoryId: string | null;
}

/** users/{uid}/actions/{day} and goals/{goalId}/users/{uid}/actions/{day}: that day's awards. */
export type DailyPointsRecord = PointFields & {
  id: Day;
  /** All of the day was done, and has been rewarded. */
  hasRuby?: boolean;
};

export interface BadgeItem {
  name: string;
  min: number;
  max: number;
}

/** How much of a day is done, and of what it is made. */
export interface DayProgressReply {
  /** 0 to 1. */
  progress: number;
  totalRoutines: number;
  totalRoutinesCompleted: number;
  /** Older backends wrap each folder as `details`. */
  allMyGoals: (GoalRecord & { details?: GoalRecord })[];
  allMyRoutines: RoutineRecord[];
}

/** Key of the device's store: pictures that somebody has chosen without a connection. They outlast a sign-out. */
export const WAITING_PICTURES = 'WAITING_PROFILE_PICTURES';

/** The links that it has opened last, each in a line with whose it was, and the ids of messages. They outlast a sign-out, too. */
export const OPENED_LINKS = 'OPENED_LINK';
export const OPENED_MESSAGES = 'OPENED_MESSAGES';

/** Where it has what somebody has begun to say; their id follows. It is there when they come back, but for who has signed out of a browser. */
export const BEGUN_MESSAGE = 'DRAFT ';
