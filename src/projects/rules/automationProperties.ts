import type { GoalRecord } from '@/folders/records';
import type { TaskPriorityItem } from '@/tasks/records';
import {
  type AutomationTriggerPropertyItem,
  type AutomationValueItem,
  type CustomFieldRecord,
  PROJECT_CUSTOM_FIELD_TYPES,
} from '../records';

interface Known {
  members: AutomationValueItem[];
  priorities: TaskPriorityItem[];
  customFields?: CustomFieldRecord[] | null;
}

/**
 * What a rule of the folder can watch, in the order of the list. Rules are stored with a copy of the one they watch,
 * so the flags are a promise to all rules that there are.
 */
export function automationProperties({ members, priorities, customFields }: Known): AutomationTriggerPropertyItem[] {
  return [
    {
      title: 'Assignees',
      value: members,
      type: 'People',
      isField: false,
      isArrayContain: true,
      translateToTasKField: 'usersArray',
    },
    { title: 'Title', value: 'text', type: 'Text', isField: true, isTextContain: true },
    { title: 'Details', value: 'details', type: 'Text', isField: true, isTextContain: true },
    {
      title: 'Label',
      value: 'labelsArray',
      type: 'Selection',
      isField: true,
      isLabel: true,
      isGoalField: true,
      goalFieldValue: 'labelsArray',
      translateToTasKField: 'labelsArray',
      isArrayContain: true,
      isFilterById: true,
    },
    {
      title: 'Priority',
      value: priorities,
      type: 'Selection',
      isField: false,
      isUser: false,
      isArrayContain: false,
      isFilterById: true,
      translateToTasKField: 'chosenTaskPriority',
    },
    {
      title: 'Column',
      value: 'columnId',
      type: 'Selection',
      isGoalField: true,
      isField: true,
      isColumn: true,
      goalFieldValue: 'columns',
    },
    { title: 'New Task is Added', value: 'itemCreated', type: null, isOnCreateNew: true, noValueRequired: true },
    { title: 'Task is Completed', value: 'isCompleted', type: null, isField: true, noValueRequired: true },
    ...(customFields ?? []).map((field) => ofCustomField(field, members)),
  ];
}

function ofCustomField(customField: CustomFieldRecord, members: AutomationValueItem[]): AutomationTriggerPropertyItem {
  const type = PROJECT_CUSTOM_FIELD_TYPES[customField.type];
  const common = {
    title: customField.title,
    isField: false,
    isCustomField: true,
    customFieldId: customField.id,
    customField,
  };
  if (type === 'People') return { ...common, type, value: members };
  if (type === 'Selection') return { ...common, type, value: customField.selections ?? [] };
  return { ...common, type: 'Text', value: [] };
}

/** What there is to choose from, as the folder has it now. */
export function valuesOf(
  { isGoalField, goalFieldValue, value }: AutomationTriggerPropertyItem,
  folder: Pick<GoalRecord, 'labelsArray' | 'columns'>,
): AutomationValueItem[] {
  if (isGoalField) return folder[goalFieldValue as 'labelsArray' | 'columns'] ?? [];
  return Array.isArray(value) ? value : [];
}
