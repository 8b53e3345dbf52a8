import * as rules from '../rules/challenges';
import * as challenges from './challenges';

/** Programmes of several days. No screen shows them yet. */
export class ChallengesModel {
  static createChallenge = challenges.createChallenge;
  static publishChallenge = challenges.publishChallenge;
  static editChallenge = challenges.editChallenge;
  static deleteChallenge = challenges.deleteChallenge;
  static joinChallenge = challenges.joinChallenge;
  static leaveChallenge = challenges.leaveChallenge;
  static restartChallenge = challenges.restartChallenge;
  static reminderUserOfChallengeStart = challenges.reminderUserOfChallengeStart;
  static checkIfReminderSetForChallenge = challenges.checkIfReminderSetForChallenge;
  static checkIfChallengesDueTodayAndGetMissedChallenges = challenges.checkIfChallengesDueTodayAndGetMissedChallenges;
  static updateMyTasks = challenges.updateMyTasks;
  static setChallengeCompleted = challenges.setChallengeCompleted;
  static inviteUserToChallenge = challenges.inviteUserToChallenge;
  static getMyChallenges = challenges.getMyChallenges;
  static getAllChallenges = challenges.getAllChallenges;
  static getSingleChallenge = challenges.getSingleChallenge;

  static getChallengeInfo = rules.getChallengeInfo;
  static getChallengeProgress = rules.getChallengeProgress;
  static getChallengeDay = rules.getChallengeDay;
  static whichChallengeDayIsThis = rules.whichChallengeDayIsThis;
  static getTotalTasksLeftForToday = rules.getTotalTasksLeftForToday;
  static deserializeTasks = rules.deserializeTasks;
}
