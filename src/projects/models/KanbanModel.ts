import { whenCalled } from '@/data/whenCalled';
import { addNewBoardActivity } from './boardActivity';
import * as columns from './boardColumns';
import { defaultBackground, getDefaultColumns } from './boardDefaults';
import * as moves from './cardMoves';

const fields = () => import('./customFields');
const templates = () => import('./projectTemplates');

/** Projects: folders whose tasks are cards in columns. */
export class KanbanModel {
  static createNewKanbanBoard = whenCalled(() => import('./boardCreation'), 'createNewKanbanBoard');
  static getDefaultColumns = getDefaultColumns;
  static defaultBackground = defaultBackground;

  static changeColumns = columns.changeColumns;
  static deleteColumn = whenCalled(() => import('./columnRemoval'), 'deleteColumn');
  static tellColumnGone = columns.tellColumnGone;

  static moveCard = moves.moveCard;
  static sendCard = moves.sendCard;
  static moveAllCards = moves.moveAllCards;
  static keepOnBoard = moves.keepOnBoard;

  static addNewBoardActivity = addNewBoardActivity;

  static addCustomField = whenCalled(fields, 'addCustomField');
  static changeCustomField = whenCalled(fields, 'changeCustomField');
  static changeChoices = whenCalled(fields, 'changeChoices');
  static deleteCustomField = whenCalled(fields, 'deleteCustomField');
  static arrangeCustomFields = whenCalled(fields, 'arrangeCustomFields');

  static saveBoardAsTemplate = whenCalled(templates, 'saveBoardAsTemplate');
  static getAllProjectTemplates = whenCalled(templates, 'getAllProjectTemplates');
  static createBoardFromTemplate = whenCalled(templates, 'createBoardFromTemplate');
}
