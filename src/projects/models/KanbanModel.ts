import { addNewBoardActivity } from './boardActivity';

export class KanbanModel {
  static addNewBoardActivity = addNewBoardActivity;
}
