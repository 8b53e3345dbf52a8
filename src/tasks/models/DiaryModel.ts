import * as notes from './notes';

export class DiaryModel {
  static onSaveNewDiaryGlobal = notes.onSaveNewDiaryGlobal;
  static onDeleteDiaryGlobal = notes.onDeleteDiaryGlobal;
  static getAllGoalNotes = notes.getAllGoalNotes;
  static getGoalDiaries = notes.getGoalDiaries;
}
