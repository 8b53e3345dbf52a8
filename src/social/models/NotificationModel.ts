import * as deliveries from './deliveries';

export class NotificationModel {
  static sendPush = deliveries.sendPush;
  static sendPushNotificationForUserId = deliveries.sendPushNotificationForUserId;
  static sendEmailNotification = deliveries.sendEmailNotification;
  static sendICSEmail = deliveries.sendICSEmail;
}
