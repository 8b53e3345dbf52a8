import { theme } from '@/kit/models/theme';
import { Ntrans } from '@/translations/Ntrans';
import type { TaskPriorityItem, TaskStatusItem } from '../records';

/** In projects the columns take their place. */
export function getTaskStatusListGlobal(): TaskStatusItem[] {
  const color = theme().accent;
  return [
    { id: 'TODO', title: 'Todo', color: 'transparent' },
    { id: 'INPROGRESS', title: 'In Progress', color },
    { id: 'COMPLETED', title: 'Completed', color, isTheCompletedStatus: true },
    { id: 'BLOCKED', title: 'Blocked', color },
  ];
}

/** A task keeps the whole item, in the words of who chose it: compare ids, and show these titles. */
export function getPriorityListGlobal(): TaskPriorityItem[] {
  const t = Ntrans.getAll();
  const color = theme().accent;
  return [
    { id: 'NONE', title: Ntrans.getT(t.none), color: 'transparent' },
    { id: 'HIGH', title: Ntrans.getT(t.high), color },
    { id: 'MEDIUM', title: Ntrans.getT(t.medium), color },
    { id: 'LOW', title: Ntrans.getT(t.low), color },
  ];
}
