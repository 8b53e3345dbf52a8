import * as calendar from './calendarEvents';
import { onDeleteEvent } from './eventRemoval';
import * as saving from './eventSaving';
import * as team from './teamEvents';

export class AgendaModel {
  static isCalendarPermissionGranted = calendar.isCalendarPermissionGranted;
  static onSaveNewEvent = saving.onSaveNewEvent;
  static onDeleteEvent = onDeleteEvent;
  static getAndCreateUserPendingEvents = team.getAndCreateUserPendingEvents;
}
