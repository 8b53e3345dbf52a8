import { whenCalled } from '@/data/whenCalled';
import * as deliveries from './deliveries';
import * as notices from './notices';
import * as requests from './requests';

/** The home page does without. */
const invitations = () => import('./invitations');

export class NotificationModel {
  static onInviteUser = whenCalled(invitations, 'onInviteUser');
  static joinGoal = whenCalled(invitations, 'joinGoal');
  static findInvitation = whenCalled(invitations, 'findInvitation');
  static onAcceptInvite = whenCalled(invitations, 'onAcceptInvite');
  static onDeclineGoalInvite = whenCalled(invitations, 'onDeclineGoalInvite');
  static folderOfInvitation = whenCalled(invitations, 'folderOfInvitation');

  static readNotices = notices.readNotices;
  static countNewNotices = notices.countNewNotices;
  static followNotices = notices.followNotices;
  static readAllNotices = notices.readAllNotices;

  static triggerAttachmentNotification = requests.triggerAttachmentNotification;
  static stampFolder = requests.stampFolder;
  static genericNews = requests.genericNews;
  static triggerNotificationGeneric = requests.triggerNotificationGeneric;

  static sendPush = deliveries.sendPush;
  static sendPushNotificationForUserId = deliveries.sendPushNotificationForUserId;
  static sendEmailNotification = deliveries.sendEmailNotification;
}
