import * as fields from './userFields';
import * as reads from './userReads';

export class UserModel {
  static getUserDetails = reads.getUserDetails;
  static getRoutinesProgress = reads.getRoutinesProgress;
  static getAllOfUserData = reads.getAllOfUserData;

  static updateUserCategories = fields.updateUserCategories;
}
