import { saveFolderLabels } from './folderLabels';
import * as creation from './goalCreation';
import * as reads from './goalReads';

export class GoalModel {
  static createNewGoal = creation.createNewGoal;
  static createInitialGoalOnSignup = creation.createInitialGoalOnSignup;

  static saveFolderLabels = saveFolderLabels;
  static getSingleGoal = reads.getSingleGoal;
}
