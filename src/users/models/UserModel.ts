import { getBadgeName, getBadgesAndLimits, getNextBadgeName } from '../rules/badges';
import * as accounts from './accounts';
import * as codes from './emailCodes';
import * as newsletter from './newsletter';
import * as points from './points';
import * as fields from './userFields';
import * as reads from './userReads';
import * as web from './webSignIn';
import * as work from './workReads';

export class UserModel {
  static performSignup = accounts.performSignup;
  static createDemoAccount = accounts.createDemoAccount;
  static signIn = accounts.signIn;
  static signOut = accounts.signOut;
  static sendPasswordReset = accounts.sendPasswordReset;
  static checkResetCode = accounts.checkResetCode;
  static setNewPassword = accounts.setNewPassword;
  static enrollInNewsLetter = newsletter.enrollInNewsLetter;

  static proveHuman = codes.proveHuman;
  static Web_checkIfUserExistsBasedOnEmail = codes.Web_checkIfUserExistsBasedOnEmail;
  static sendVerificationCode = codes.sendVerificationCode;
  static checkVerificationCode = codes.checkVerificationCode;
  static signInOnWeb = web.signInOnWeb;
  static registerOnWeb = web.registerOnWeb;
  static isFirstPage = web.isFirstPage;

  static getUserDetails = reads.getUserDetails;
  static getRoutinesProgress = reads.getRoutinesProgress;
  static getAllOfUserData = reads.getAllOfUserData;

  static updateUserCategories = fields.updateUserCategories;

  static updateUserPoints = points.updateUserPoints;
  static getTodaysEarnedPoints = points.getTodaysEarnedPoints;
  static getWeeklyPointsChartData = points.getWeeklyPointsChartData;
  static getBadgesAndLimits = getBadgesAndLimits;
  static getBadgeName = getBadgeName;
  static getNextBadgeName = getNextBadgeName;

  static getUserGoals = work.getUserGoals;
  static getAllUserTasksOrNotes = work.getAllUserTasksOrNotes;
  static getMyOverDueTasks = work.getMyOverDueTasks;
  static getTodaysSnapshot = work.getTodaysSnapshot;
  static getUsersReminders = work.getUsersReminders;
}
