import type { GoalWizardDetails } from '../records';

const asDate = (value: GoalWizardDetails['date']): Date | null => {
  const date = value == null ? null : new Date(value);
  return date && Number.isFinite(date.getTime()) ? date : null;
};

/** What the steps have gathered, as folders are made from it. */
export const answersOf = (details: GoalWizardDetails) => ({
  title: details.title ?? '',
  startDate: asDate(details.startDate),
  date: details.hasDeadLine ? asDate(details.date) : null,
  category: details.selectedCategory,
  endGoal: details.isQuantifiable ? Number(details.endGoal) || 0 : 0,
  unit: details.unit,
  workspaceId: details.workspaceId,
});
