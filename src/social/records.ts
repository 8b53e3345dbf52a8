import type { Day, Milliseconds } from '@/agenda/records';
import type { GoalRecord } from '@/folders/records';
import type { UserRecord } from '@/users/records';

/** In place of the uid of somebody who hides their own. */
export const ANONYMOUS = 'anonymous';
/** What notices call them. */
export const INCOGNITO = 'Incognito';

/** Which folder it is about the backend tells once the person has proven their address. */
export const UNPROVEN_INVITATION = 'GOAL_INVITE_UNPROVEN';

export type NotificationType =
  | 'GOAL_INVITE'
  | typeof UNPROVEN_INVITATION
  | 'GOAL_INVITE_ACCEPTED'
  | 'JOINED_GOAL'
  | 'ATTACHMENT_ACTIVITY'
  | 'image'
  | 'BOOST'
  | 'task'
  | 'message'
  | 'POST_LIKE'
  | 'POST_COMMENT'
  | 'challenge'
  | GenericNotificationType
  | AttachmentNotificationType;

/** users/{uid}/notifications/{id}: a line in the list of whom it tells. */
export interface NotificationRecord {
  id: string;
  text: string;
  /** Who caused it. */
  userId: string;
  dateCreated: Milliseconds;
  type: NotificationType;
  isRead?: boolean;
  /** Missing, null or "NONE" without a folder. */
  goalId?: string | null;
  /** "NONE" without one. */
  attachmentId?: string;
  postId?: string;
  messageThreadId?: string;
  challengeId?: string;
  inviter_name?: string;
  /** Of an invitation by somebody whom the person doesn't know yet; null if they haven't proven it. The backend adds it. */
  inviter_email?: string | null;
  /** Of an event when it begins, as in `PendingEventRecord`: each reads it by their own clock. */
  eventDate?: string;
  allDay?: boolean;
  user?: UserRecord | null;
}

export type GenericNotificationType = 'GENERIC' | 'TASK_UPDATE' | 'EVENT_INVITE' | 'TEAM_INVITE' | 'AUTOMATION';

/** generic_notifications/{id}: asks the backend to tell one person. */
export interface GenericNotificationRecord extends Pick<NotificationRecord, 'eventDate' | 'allDay'> {
  userId: string;
  toUserId: string;
  goalId: string;
  text: string;
  type: GenericNotificationType;
  attachmentId: string;
}

export type AttachmentNotificationType =
  'chat message' | 'joined' | 'routine' | 'JOINED_ROUTINE' | 'task' | 'note' | 'photo' | 'image';

/** attachments_notifications/{id}: asks the backend to tell a folder's members. */
export interface AttachmentNotificationRecord {
  userId: string;
  goalId: string;
  dateCreated: Milliseconds;
  text: string;
  /** Of a task its id. */
  url: string | null;
  type: AttachmentNotificationType;
  attachmentId: string;
}

/** trigger_post_comment_notifications/{id} */
export interface PostCommentNotificationTriggerRecord {
  postId: string;
  /** Or "anonymous". */
  fromUserId: string;
  notificationText: string;
  /** The same text under its older spelling. */
  notifcationText: string;
}

/** trigger_message_thread_notifications/{id} */
export interface MessageThreadNotificationTriggerRecord {
  messageThreadId: string;
  fromUserId: string;
  notificationText: string;
  notifcationText: string;
}

/** clear_notifications_trigger/{id}: marks all of one's notifications as read. */
export interface ClearNotificationsTriggerRecord {
  userId: string;
}

export type EmailTemplate = 'FOLDER_INVITE' | 'TEAM_INVITE' | 'ACCOUNT_DELETED';

/** email_notifications/{id} */
export interface EmailNotificationRecord {
  /** Empty where only the person is known. */
  email: string;
  toUserId?: string;
  subject: string;
  body: string;
  template: EmailTemplate;
  goalId?: string;
  pelqSec?: string;
}

/** users/{uid}/goalmates/{other uid}: the two share a folder. */
export interface GoalmateRecord {
  userId: string;
  dateCreated: Milliseconds;
}

/** {posts | goals | message_threads}/{id}/messages/{id} */
export interface MessageRecord {
  id: string;
  text: string;
  dateCreated: Milliseconds;
  /** Or "anonymous". */
  userId: string;
  /** True on the mark that somebody is typing; missing on comments of posts. */
  isSystem?: boolean;
  user?: UserRecord | null;
}

/** message_threads/{id}. Each participant's uid is also a field, set to true. */
export interface MessageThreadRecord {
  id: string;
  /** Who began it. */
  userId: string;
  users_array: string[];
  usersWithUnreadMessages?: string[];
  totalUsers?: number;
  dateCreated?: Milliseconds;
  /** Written once, at the start, under this spelling. */
  lastUdpated?: Milliseconds;
  /** The latest message. */
  lastUpdated?: Milliseconds;
  totalComments?: number;
  hasComments?: boolean;
  latestComment?: string;
  user?: UserRecord | null;
}

/** posts/{id}, or help/{id} for help articles. */
export interface PostRecord {
  id: string;
  userId: string;
  dateCreated: Milliseconds;
  lastUpdated?: Milliseconds;
  title?: string;
  body?: string;
  isIncognito?: boolean;
  isHelpArticle?: boolean;
  isNorimfied?: boolean;
  isHTML?: boolean;
  isPinned?: boolean;
  categoryId?: string | null;
  categoryCode?: number | null;
  postTypeId?: string | null;
  postTypeCode?: number | null;
  goalId?: string | null;
  imageUrl?: string;
  attachedLink?: string;
  linkTitle?: string;
  linkDescription?: string;
  linkPreviewImage?: string;
  attachmentCollectionName?: string | null;
  /** The folder's item the post was made from; then also the post's id. */
  attachmentId?: string | null;
  totalViews?: number;
  totalImpressions?: number;
  totalImpressionsFromOwner?: number;
  totalLikes?: number;
  totalComments?: number;
  totalProfileVisitsFromPost?: number;
  hasComments?: boolean;
  latestComment?: string;
  user?: UserRecord | null;
}

export type PostFolder = Pick<GoalRecord, 'id' | 'access_level'> & Partial<Pick<GoalRecord, 'title'>>;

/** A post as lists hold it. */
export interface PostItem extends PostRecord {
  /** Not of help articles. */
  extraData?: { didILikeIt: boolean; postGoal: PostFolder | null };
}

/** posts/{id}/users/{uid}: who follows a post. */
export interface PostMemberRecord {
  userId: string;
  dateCreated?: Milliseconds;
  lastUpdated?: Milliseconds;
  status?: string;
  shouldReceivePostNotifications?: boolean;
  selectedExpertiseLevel?: string | null;
}

/** categories, goalTypes and postTypes */
export interface CommunityCategoryRecord {
  id: string;
  title: string;
  code?: number;
  isPublished?: boolean;
  rank?: number;
  bgColors?: string[];
  totalGoals?: number;
}

/** challenges/{id} */
export interface ChallengeRecord {
  id: string;
  title: string;
  description?: string;
  imageUrl?: string;
  /** JSON text: for each day a list of `ChallengeTask`. */
  tasks: string;
  startDate?: Milliseconds;
  isRealTime?: boolean;
  isOnGoing?: boolean;
  dateCreated?: Milliseconds;
  isPublished?: boolean;
  createdBy?: string;
  users?: string[];
  totalUsers?: number;
  totalUserWhoCompletedThis?: number;
}

export interface ChallengeTask {
  /** From 1. */
  day: number;
  /** 1: done. */
  progress: 0 | 1;
  title?: string;
}

/** challenge_users/{uid} */
export interface ChallengeUserRecord {
  challenges: ChallengeEntry[];
}

export interface ChallengeEntry {
  challengeId: string;
  challenge: ChallengeRecord;
  type: 'JOINED';
  didMissDay?: boolean;
  dateJoined: Milliseconds;
  totalProgress?: number;
  /** The person's own copy of the days, as JSON text or as they are. */
  tasks: string | (ChallengeTask | null)[][];
  lastUpdatedDate?: Day;
  isCompleted?: boolean;
}

/** users/{uid}/completed_challenges/{id} */
export interface CompletedChallengeRecord {
  id: string;
  title: string;
  dateCompleted: Milliseconds;
}

/** teams/{owner}_{member}: the owner's yes to the two being a team. It is one when the member says it, too. */
export interface TeamRecord {
  userId: string;
  ownerId: string;
  /** The owner's own address, null if they hadn't proven it, and the one by which they asked the member. */
  ownerEmail?: string | null;
  email?: string;
  /** Equal to `ownerId`. */
  teamId: string;
  dateCreated: Milliseconds;
}
