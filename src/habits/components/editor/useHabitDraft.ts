import { useEffect, useRef, useState } from 'react';
import { useSettings } from '@/store/settings';
import { RoutineModel } from '../../models/RoutineModel';
import type { RoutineRecord } from '../../records';
import { draftOf, type HabitDraft, newDraft } from '../../rules/habitDraft';

export const LONGEST_TITLE = 30;

export type ChangeHabit = (change: Partial<HabitDraft>) => void;

/** What is being written, with the alert that this device knows of. */
export function useHabitDraft(habit?: Partial<RoutineRecord> | null) {
  const { colors } = useSettings();
  const [draft, setDraft] = useState<HabitDraft>(() =>
    habit ? draftOf(habit, new Date(), colors) : newDraft(new Date(), colors),
  );
  /** As it is stored, or as a new one begins. */
  const kept = useRef(draft);
  const change: ChangeHabit = (fields) => setDraft((now) => ({ ...now, ...fields }));

  const id = habit?.id;
  useEffect(() => {
    if (!id) return;
    void RoutineModel.getHabitAlert({ id }).then((alert) => {
      if (!alert) return;
      kept.current = { ...kept.current, isAlertOn: true, alert };
      setDraft((now) => ({ ...now, isAlertOn: true, alert }));
    });
  }, [id]);

  return {
    draft,
    kept,
    change,
    /** From another habit or a template. */
    fill: (other: Partial<RoutineRecord>) => setDraft(draftOf(other, new Date(), colors)),
  };
}
