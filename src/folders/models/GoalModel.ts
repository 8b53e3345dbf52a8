import * as reads from './goalReads';

export class GoalModel {
  static getSingleGoal = reads.getSingleGoal;
}
