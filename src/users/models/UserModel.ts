import { whenCalled } from '@/data/whenCalled';
import { getBadgeName } from '../rules/badges';
import * as accounts from './accounts';
import * as codes from './emailCodes';
import * as history from './history';
import * as people from './otherPeople';
import * as points from './points';
import * as proofs from './proveAddress';
import * as push from './pushRegistration';
import * as fields from './userFields';
import * as reads from './userReads';
import * as web from './webSignIn';
import * as work from './workReads';

/** Few people ever need them: the home page does without. */
const changes = () => import('./accountChanges');
const snapshot = () => import('./daySnapshot');
const onlookers = () => import('./onlookers');
const pictures = () => import('./profilePictures');

export class UserModel {
  static performSignup = accounts.performSignup;
  static createDemoAccount = accounts.createDemoAccount;
  static finishSignUp = accounts.finishSignUp;
  static isDemoUser = accounts.isDemoUser;
  static signIn = accounts.signIn;
  static sendWaitingChanges = accounts.sendWaitingChanges;
  static allStoredMeanwhile = accounts.allStoredMeanwhile;
  static signOut = accounts.signOut;
  static sendPasswordReset = accounts.sendPasswordReset;
  static checkResetCode = accounts.checkResetCode;
  static setNewPassword = web.setNewPassword;
  static askForNewEmail = whenCalled(changes, 'askForNewEmail');
  static sendNewEmailCode = whenCalled(changes, 'sendNewEmailCode');
  static changeEmail = whenCalled(changes, 'changeEmail');
  static deleteAccount = whenCalled(changes, 'deleteAccount');

  static getReadyToProve = codes.getReadyToProve;
  static proveHuman = codes.proveHuman;
  static checkIfUserExistsBasedOnEmail = codes.checkIfUserExistsBasedOnEmail;
  static sendVerificationCode = codes.sendVerificationCode;
  static checkVerificationCode = codes.checkVerificationCode;
  static proveAddress = proofs.proveAddress;
  static sendOwnCode = proofs.sendOwnCode;
  static getOnlookers = whenCalled(onlookers, 'getOnlookers');
  static keepOnlookers = whenCalled(onlookers, 'keepOnlookers');
  static endOnlookers = whenCalled(onlookers, 'endOnlookers');
  static leaveEndedSession = whenCalled(onlookers, 'leaveEndedSession');
  static signInOnWeb = web.signInOnWeb;
  static goOnSignedIn = web.goOnSignedIn;
  static goOnFromOtherTab = web.goOnFromOtherTab;
  static registerOnWeb = web.registerOnWeb;
  static isFirstPage = web.isFirstPage;
  static hasComeToJoin = web.hasComeToJoin;

  static getUserDetails = reads.getUserDetails;
  static readMembers = reads.readMembers;
  static followUser = reads.followUser;
  static getRoutinesProgress = reads.getRoutinesProgress;
  static getAllOfUserData = reads.getAllOfUserData;

  static getUserInfo = people.getUserInfo;
  static getUserByEmail = people.getUserByEmail;
  static onCreateNewUserFromEmail = people.onCreateNewUserFromEmail;
  static onGenerateCustomToken = people.onGenerateCustomToken;
  static getBoardDetailsForGuestModal = people.getBoardDetailsForGuestModal;
  static hasGuestNews = people.hasGuestNews;

  static updateProfile = fields.updateProfile;
  static saveUserFields = fields.saveUserFields;
  static enrollInNewsLetter = fields.enrollInNewsLetter;
  static updateUserJoinedGoalsCount = fields.updateUserJoinedGoalsCount;
  static updateUserRemindersCount = fields.updateUserRemindersCount;
  static chooseProfilePicture = whenCalled(pictures, 'chooseProfilePicture');
  static sendWaitingPictures = whenCalled(pictures, 'sendWaitingPictures');
  static countProfileVisit = fields.countProfileVisit;
  static setUserActiveTimeAndOS = fields.setUserActiveTimeAndOS;
  static registerForPushNotificationsAsync = push.registerForPushNotificationsAsync;
  static endOldRegistration = push.endOldRegistration;
  static saveEventInfoOnUserObject = fields.saveEventInfoOnUserObject;
  static updateUserGoalInterests = fields.updateUserGoalInterests;
  static checkIfDemoUser = fields.checkIfDemoUser;

  static getRoutinesCheckinsHistory = history.getRoutinesCheckinsHistory;
  static getWeeklyCheckinsDataNew = history.getWeeklyCheckinsDataNew;

  static updateUserPoints = points.updateUserPoints;
  static getTodaysPoints = points.getTodaysPoints;
  static getTodaysEarnedPoints = points.getTodaysEarnedPoints;
  static getWeeklyPointsChartData = points.getWeeklyPointsChartData;
  static getBadgeName = getBadgeName;

  static getUserGoals = work.getUserGoals;
  static getAllUserTasksOrNotes = work.getAllUserTasksOrNotes;
  static getMyOverDueTasks = work.getMyOverDueTasks;
  static getTodaysSnapshot = whenCalled(snapshot, 'getTodaysSnapshot');
  static getUsersReminders = whenCalled(snapshot, 'getUsersReminders');
}
