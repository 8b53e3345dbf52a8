import * as deliveries from './deliveries';
import * as requests from './requests';

export class NotificationModel {
  static triggerAttachmentNotification = requests.triggerAttachmentNotification;
  static triggerNotificationGeneric = requests.triggerNotificationGeneric;

  static sendPush = deliveries.sendPush;
  static sendPushNotificationForUserId = deliveries.sendPushNotificationForUserId;
  static sendEmailNotification = deliveries.sendEmailNotification;
  static sendICSEmail = deliveries.sendICSEmail;
}
