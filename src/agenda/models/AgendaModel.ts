import * as calendar from './calendarEvents';
import { scheduleDailyReminders } from './dailySchedule';
import { onEditEvent } from './eventEditing';
import * as records from './eventRecords';
import * as removal from './eventRemoval';
import * as saving from './eventSaving';
import { createReminderGlobal } from './folderReminders';
import * as reminders from './reminders';
import * as silence from './silence';
import * as team from './teamEvents';

export class AgendaModel {
  static isCalendarPermissionGranted = calendar.isCalendarPermissionGranted;
  static getEventCopy = records.getEventCopy;
  static onSaveNewEvent = saving.onSaveNewEvent;
  static onEditEvent = onEditEvent;
  static onDeleteEvent = removal.onDeleteEvent;
  static clearRemindersOfGoneEvents = removal.clearRemindersOfGoneEvents;
  static notifyAttendees = team.notifyAttendees;
  static scheduleReminder = reminders.scheduleReminder;
  static recordReminders = reminders.recordReminders;
  static clearRecordedReminders = reminders.clearRecordedReminders;
  static silenceReminders = silence.silenceReminders;
  static ringAgain = silence.ringAgain;
  static scheduleDailyReminders = scheduleDailyReminders;
  static createReminderGlobal = createReminderGlobal;
  static doClearReminderGlobal = reminders.doClearReminderGlobal;

  static getAndCreateUserPendingEvents = team.getAndCreateUserPendingEvents;
}
