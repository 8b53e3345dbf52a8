import { whenCalled } from '@/data/whenCalled';
import * as checkins from './checkins';
import * as alerts from './habitAlerts';
import * as reads from './habitReads';
import * as saving from './habitSaving';

const streaks = () => import('./habitStreaks');

export class RoutineModel {
  static isMine = saving.isMine;
  static onSaveNewRoutine = saving.onSaveNewRoutine;
  static createRoutineFromTemplate = saving.createRoutineFromTemplate;
  static editHabit = saving.editHabit;
  static removeHabit = saving.removeHabit;
  static unhideHabit = saving.unhideHabit;
  static saveRoutineRankings = saving.saveRoutineRankings;

  static getGoalRoutines = reads.getGoalRoutines;
  static onGetMyHiddenRoutines = reads.onGetMyHiddenRoutines;
  static getLeaders = reads.getLeaders;
  static getMembersWeek = reads.getMembersWeek;

  static checkIn = checkins.checkIn;
  static saveDayNote = checkins.saveDayNote;
  static followCheckin = checkins.followCheckin;
  static getMonthCheckins = checkins.getMonthCheckins;

  static getStreaks = whenCalled(streaks, 'getStreaks');
  static getKnownStreaks = whenCalled(streaks, 'getKnownStreaks');
  static keepEarlierStreaks = whenCalled(streaks, 'keepEarlierStreaks');
  static shareStreaks = whenCalled(streaks, 'shareStreaks');

  static getHabitAlert = alerts.getHabitAlert;
  static setHabitAlert = alerts.setHabitAlert;
  static clearRoutineReminders = alerts.clearRoutineReminders;
  static shareOldAlerts = alerts.shareOldAlerts;
}
