import type { Limited } from '../limits';
import { notifyFolder, notifyPerson, notifyPostFollowers, notifyThread, readAllNotices } from './notices';
import type { Effect } from './QueuedDocument';
import { sendCalendarMail, sendRequestedMail } from './requestedMails';
import { takeTalksAlong, takeTalksOfLeaver } from './talksLeftBehind';

export interface Queue {
  effect: Effect;
  /** What each document counts as for its writer. All that wait are in memory. None: clients can't add any. */
  limit?: Limited;
  /** It looks for whom it tells, which may take long. Nobody waits for that who tells one person. */
  isForMany?: true;
}

/** The collections that clients add documents to for the backend to act on. */
export const queues: Record<string, Queue> = {
  generic_notifications: { effect: notifyPerson, limit: 'notice' },
  attachments_notifications: { effect: notifyFolder, limit: 'notice', isForMany: true },
  trigger_post_comment_notifications: { effect: notifyPostFollowers, limit: 'notice', isForMany: true },
  trigger_message_thread_notifications: { effect: notifyThread, limit: 'notice' },
  clear_notifications_trigger: { effect: readAllNotices, limit: 'markingRead' },
  email_notifications: { effect: sendRequestedMail, limit: 'mailOfWriter' },
  ics_email_notifications: { effect: sendCalendarMail, limit: 'mailOfWriter' },
  backend_deleted_folders: { effect: takeTalksAlong, isForMany: true },
  backend_left_folders: { effect: takeTalksOfLeaver, isForMany: true },
};

export const queueOf = (path: string): Queue | undefined => {
  const [collection = '', , ...deeper] = path.split('/');
  return deeper.length === 0 && Object.hasOwn(queues, collection) ? queues[collection] : undefined;
};
