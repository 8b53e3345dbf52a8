import { useRef, useState } from 'react';
import { useSettings } from '@/store/settings';
import { RoutineModel } from '../../models/RoutineModel';
import type { RoutineRecord } from '../../records';
import { draftOf, type HabitDraft, newDraft } from '../../rules/habitDraft';

export const LONGEST_TITLE = 30;

export type ChangeHabit = (change: Partial<HabitDraft>) => void;

/** What is being written. */
export function useHabitDraft(habit?: Partial<RoutineRecord> | null) {
  const { colors } = useSettings();
  const [draft, setDraft] = useState<HabitDraft>(() => {
    if (!habit) return newDraft(new Date(), colors);
    const begun = draftOf(habit, new Date(), colors);
    const { id, goalId } = habit;
    const alert = id && goalId ? RoutineModel.getHabitAlert({ ...habit, id, goalId }) : null;
    return alert ? { ...begun, isAlertOn: true, alert } : begun;
  });
  /** As it is stored, or as a new one begins. */
  const kept = useRef(draft);
  const change: ChangeHabit = (fields) => setDraft((now) => ({ ...now, ...fields }));

  return {
    draft,
    kept,
    change,
    /** From another habit or a template. */
    fill: (other: Partial<RoutineRecord>) => setDraft(draftOf(other, new Date(), colors)),
  };
}
