import * as deliveries from './deliveries';
import * as show from './showBanner';

export class NotificationModel {
  static showInAppNotification = show.showInAppNotification;
  static showInAppAlert = show.showInAppAlert;
  static showPointsNotification = show.showPointsNotification;
  static showStreakNotification = show.showStreakNotification;

  static sendPush = deliveries.sendPush;
  static sendPushNotificationForUserId = deliveries.sendPushNotificationForUserId;
  static sendEmailNotification = deliveries.sendEmailNotification;
  static sendICSEmail = deliveries.sendICSEmail;
}
