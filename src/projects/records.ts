import type { Day, Milliseconds } from '@/agenda/records';
import type { LabelRecord, TaskRecord } from '@/tasks/records';

/** A column of a project, in the folder's `columns`. */
export interface BoardColumnRecord {
  /** Tasks name it in `columnId`. */
  id: number;
  title: string;
  text?: string;
  name?: string;
  color?: string;
  /** Stored empty: the cards are put here for the board views only. */
  tasks?: TaskRecord[] | null;
  /** The same, in copies that tasks keep. */
  cards?: null;
}

/** The order is that of the type chips; the first is the default. Compare in any letter case. */
export const PROJECT_CUSTOM_FIELD_TYPES = Object.freeze({
  TEXT: 'Text',
  NUMBER: 'Number',
  DATE: 'Date',
  PEOPLE: 'People',
  SELECTION: 'Selection',
} as const);
export type CustomFieldType = keyof typeof PROJECT_CUSTOM_FIELD_TYPES;

/** A field of the folder's `customFields`. Its tasks keep their values in `itemCustomValuesObject`. */
export interface CustomFieldRecord {
  id: string;
  title: string;
  type: CustomFieldType;
  /** The choices of a SELECTION. */
  selections?: LabelRecord[];
}

/** board_history/{goalId}/{ms}_{random} */
export interface BoardActivityRecord {
  text: string;
  userId: string;
  dateCreated: Milliseconds;
  dateCreatedFormatted: Day;
  taskId?: string;
}

/** Under this name the rules show themselves, in every language. */
export const AUTOMATION_NAME = 'N-Automator';

/** goals/{goalId}/automations/{id} */
export interface AutomationRuleRecord {
  id: string;
  /** The rule comments and notifies in this person's name. */
  createdBy: string;
  dateCreated: Milliseconds;
  trigger: AutomationTrigger;
  action: AutomationAction;
  humanReadableString: string;
}

/** In the order of the editor's list. Rules store key and label; the label, which is never translated, decides. */
export const AUTOMATION_ACTION = Object.freeze({
  CHANGE_PROPERTY: 'Change Field',
  NOTIFY: 'Notify Someone',
  ASSIGN_TO_SOMEONE: 'Assign task to someone',
  ADD_COMMENT: 'Add Comment',
  SET_DUE_DATE: 'Set Due Date',
  MOVE_TO_COLUMN: 'Move task to column',
  CREATE_NEW_ITEM: 'Create a new task',
  DELETE_TASK: 'Delete Task',
  ARCHIVE_TASK: 'Archive Task',
  DUPLICATE_TASK: 'Duplicate Task',
  SET_AS_COMPLETED: 'Set Task as Completed',
} as const);
export type AutomationActionType = keyof typeof AUTOMATION_ACTION;

/** Rules store the key; some older ones the label. */
export const EQUALITY_OPERATORS = Object.freeze({
  EQUAL: 'Equal To',
  GT: 'Greater Than',
  LT: 'Less Than',
  CONTAINS: 'Contains',
} as const);
export type EqualityOperator = keyof typeof EQUALITY_OPERATORS;

export interface AutomationTrigger {
  property: AutomationTriggerPropertyItem;
  text: string;
  /** The chosen item, or the same as `text`. */
  value: AutomationValueItem | string;
  customFieldTextInputValue?: string;
  equalityOperator: string;
}

export interface AutomationAction {
  type: string;
  /** The label of `type`; this is what decides. */
  typeCode: string;
  property: AutomationTriggerPropertyItem | null;
  text: string;
  value: AutomationValueItem | string;
  newTaskDetails: Partial<TaskRecord> | null;
}

/** A member, label, priority, column or choice. */
export interface AutomationValueItem {
  id: string | number;
  title?: string;
  text?: string;
  color?: string;
  email?: string;
}

/** A property that a rule can watch or set. */
export interface AutomationTriggerPropertyItem {
  title: string;
  /** The task's field, or the items to choose from. */
  value: string | AutomationValueItem[];
  type: 'Text' | 'Selection' | 'People' | null;
  isField?: boolean;
  isTextContain?: boolean;
  isArrayContain?: boolean;
  isFilterById?: boolean;
  translateToTasKField?: string;
  isLabel?: boolean;
  isGoalField?: boolean;
  goalFieldValue?: string;
  isColumn?: boolean;
  isOnCreateNew?: boolean;
  noValueRequired?: boolean;
  isUser?: boolean;
  isCustomField?: boolean;
  customFieldId?: string;
  customField?: CustomFieldRecord;
}

/** goals/{goalId}/automations/{ruleId}/history/{id} */
export interface AutomationHistoryRecord {
  id: string;
  dateCreated: Milliseconds;
  isSuccessful: boolean;
  task: Partial<TaskRecord>;
  taskId: string | null;
  ranBy: string;
}

export const AUTOMATION_BROADCAST_EVENT_TYPE = Object.freeze({ EDIT_OR_ADD_TASK: 1, DELETE_TASK: 2, MOVE_TASK: 3 });

/** What a rule has done to a task, as the browser's page is told of it. */
export interface AutomationEventItem {
  goalId: string;
  /** As it is now. Of a removed task as it was. */
  task: TaskRecord;
  type: (typeof AUTOMATION_BROADCAST_EVENT_TYPE)[keyof typeof AUTOMATION_BROADCAST_EVENT_TYPE];
  /** False: nothing of it shows on a card. */
  shouldUpdateBoard: boolean;
}
