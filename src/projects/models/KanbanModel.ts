import { addNewBoardActivity } from './boardActivity';
import * as fields from './customFields';
import * as templates from './projectTemplates';

export class KanbanModel {
  static addNewBoardActivity = addNewBoardActivity;

  static addCustomField = fields.addCustomField;
  static changeCustomField = fields.changeCustomField;
  static deleteCustomField = fields.deleteCustomField;
  static arrangeCustomFields = fields.arrangeCustomFields;

  static saveBoardAsTemplate = templates.saveBoardAsTemplate;
  static getAllProjectTemplates = templates.getAllProjectTemplates;
  static createBoardFromTemplate = templates.createBoardFromTemplate;
}
