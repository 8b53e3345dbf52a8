import { whenCalled } from '@/data/whenCalled';
import { newFolderFields } from '../rules/newFolderFields';
import * as cards from './folderCards';
import { followAsGuest, followMembership, visitFolder, wasPutOut } from './folderVisit';
import * as editing from './goalEditing';
import * as reads from './goalReads';

/** The home page does without. */
const creation = () => import('./goalCreation');
const ends = () => import('./goalEnds');
const invitees = () => import('./invitees');

/** Whatever changes a folder shows it at once in the client store, and tells the person when it couldn't be stored. */
export class GoalModel {
  static newFolderFields = newFolderFields;
  static createNewGoal = whenCalled(creation, 'createNewGoal');
  static createInitialGoalOnSignup = whenCalled(creation, 'createInitialGoalOnSignup');
  static finishFirstFolder = whenCalled(creation, 'finishFirstFolder');
  static createGoalFromGoalWizard = whenCalled(creation, 'createGoalFromGoalWizard');

  static visitFolder = visitFolder;
  static wasPutOut = wasPutOut;
  static followMembership = followMembership;
  static followAsGuest = followAsGuest;
  static getSingleGoal = reads.getSingleGoal;
  static getSingleGoalWithMyGoalData = reads.getSingleGoalWithMyGoalData;
  static getGoalUsers = reads.getGoalUsers;
  static getRanking = reads.getRanking;
  static getMyGoalsFromCloudSvc = reads.getMyGoalsFromCloudSvc;
  static getUserProfilePublicGoals = reads.getUserProfilePublicGoals;

  static cardMembers = cards.cardMembers;
  static countImpression = cards.countImpression;

  static saveFolder = editing.saveFolder;
  static arrangeFolders = editing.arrangeFolders;
  static saveTitleAndPrivacy = editing.saveTitleAndPrivacy;
  static getBackgrounds = whenCalled(() => import('./backgrounds'), 'getBackgrounds');
  static shareByLink = editing.shareByLink;
  static stopSharing = editing.stopSharing;
  static onExtendGoalDeadline = editing.onExtendGoalDeadline;
  static followDeadlines = whenCalled(() => import('./deadlineEvent'), 'followDeadlines');
  static onChangeGoalToQuantifiable = editing.onChangeGoalToQuantifiable;
  static saveMyProgress = editing.saveMyProgress;
  static saveMilestone = editing.saveMilestone;

  static findInvitee = whenCalled(invitees, 'findInvitee');
  static invite = whenCalled(invitees, 'invite');
  static join = whenCalled(invitees, 'join');

  static onMarkGoalCompleted = whenCalled(ends, 'onMarkGoalCompleted');
  static onResetGoal = whenCalled(ends, 'onResetGoal');
  static onLeaveGoal = whenCalled(ends, 'onLeaveGoal');
  static removeUserFromBoard = whenCalled(ends, 'removeUserFromBoard');
  static onDeleteGoal = whenCalled(ends, 'onDeleteGoal');
}
