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

/** board_history/{goalId}/{ms} */
export interface BoardActivityRecord {
  text: string;
  userId: string;
  dateCreated: Milliseconds;
  dateCreatedFormatted: Day;
  taskId?: string;
}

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
