import { allUserData } from './allUserData';
import { authorizeGCalendar } from './authorizeGCalendar';
import type { BackendFunction } from './BackendFunction';
import { c_open } from './c_open';
import { calculateSteaksV3 } from './calculateSteaksV3';
import { checkVerificationCode } from './checkVerificationCode';
import { endPushRegistration } from './endPushRegistration';
import { getAllUserTasksOrNotesV4 } from './getAllUserTasksOrNotesV4';
import { getGCalendarEventsV3 } from './getGCalendarEventsV3';
import { getIntelligentSlots } from './getIntelligentSlots';
import { getRoutinesCheckinHistoryForDatesV5 } from './getRoutinesCheckinHistoryForDatesV5';
import { getTokenForGCalendar } from './getTokenForGCalendar';
import { getUserByEmail, WEB_getUserByEmail } from './getUserByEmail';
import { getUserGoals } from './getUserGoals';
import { getWidgetDataV15 } from './getWidgetDataV15';
import { incrementMyTodayCount } from './incrementMyTodayCount';
import { norimGenerateAI } from './norimGenerateAI';
import { offlineSync } from './offlineSync';
import { onCreateNewUser } from './onCreateNewUser';
import { endOnlookers, getOnlookers } from './onlookers';
import { onNewWebSession } from './onNewWebSession';
import { sendVerificationCode } from './sendVerificationCode';
import { WEB_getBoardForGuestMode } from './WEB_getBoardForGuestMode';
import { WEB_SendNotificationEmail } from './WEB_SendNotificationEmail';

/** Every function by the name that clients call. Those that begin with "WEB_" are callables. */
export const functions: Record<string, BackendFunction> = {
  authorizeGCalendar,
  c_open,
  calculateSteaksV3,
  checkVerificationCode,
  endOnlookers,
  endPushRegistration,
  getAllUserTasksOrNotesV4,
  getGCalendarEventsV3,
  getIntelligentSlots,
  getOnlookers,
  getRoutinesCheckinHistoryForDatesV5,
  getTokenForGCalendar,
  getUserByEmail,
  getUserGoals,
  getWidgetDataV15,
  incrementMyTodayCount,
  norimGenerateAI,
  onCreateNewUser,
  onNewWebSession,
  sendVerificationCode,
  WEB_getBoardForGuestMode,
  WEB_getGCalendarEventsV2: getGCalendarEventsV3,
  WEB_getIntelligentSlots: getIntelligentSlots,
  WEB_getRoutinesCheckinHistoryForDatesV5: getRoutinesCheckinHistoryForDatesV5,
  WEB_getUserByEmail,
  WEB_getWidgetDataV15: getWidgetDataV15,
  WEB_incrementMyTodayCount: incrementMyTodayCount,
  WEB_SendNotificationEmail,
};

/** Services with addresses of their own. */
export const services: Record<string, BackendFunction> = {
  '/all-user-data/': allUserData,
  '/offline-sync/': offlineSync,
};
