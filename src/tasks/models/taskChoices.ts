import { theme } from '@/kit/models/theme';
import { Ntrans } from '@/translations/Ntrans';
import type { TaskPriorityItem } from '../records';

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
