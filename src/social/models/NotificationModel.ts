import * as show from './showBanner';

export class NotificationModel {
  static showInAppNotification = show.showInAppNotification;
  static showInAppAlert = show.showInAppAlert;
  static showPointsNotification = show.showPointsNotification;
  static showStreakNotification = show.showStreakNotification;
}
