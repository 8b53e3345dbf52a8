import * as deliveries from './deliveries';
import * as invitations from './invitations';
import * as notices from './notices';
import * as requests from './requests';

export class NotificationModel {
  static onInviteUser = invitations.onInviteUser;
  static joinGoal = invitations.joinGoal;
  static findInvitation = invitations.findInvitation;
  static onAcceptInvite = notices.onAcceptInvite;
  static onDeclineGoalInvite = notices.onDeclineGoalInvite;
  static folderOfInvitation = notices.folderOfInvitation;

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
