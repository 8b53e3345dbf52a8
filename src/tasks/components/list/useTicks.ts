import { useCallback, useMemo, useRef, useState } from 'react';
import { dayText, localDay } from '@/dates/rules/days';
import { painted } from '@/kit/models/painted';
import { showInAppNotification } from '@/kit/models/showBanner';
import { AVModel } from '@/media/models/AVModel';
import { store } from '@/store/store';
import { useToday } from '@/store/useToday';
import { Ntrans } from '@/translations/Ntrans';
import { TaskModel } from '../../models/TaskModel';
import type { TaskRecord } from '../../records';
import { isDoneOn } from '../../rules/dayTasks';

/** The row slides out, and then the others close the gap. */
export const LEAVING_MS = 600;

export interface TaskRow {
  task: TaskRecord;
  isDone: boolean;
  isLeaving: boolean;
}

interface Tick {
  task: TaskRecord;
  /** Its place in the list, which it keeps although the list may not hold it any more. */
  place: number;
  isDone: boolean;
  isLeaving: boolean;
  /** Of a repeating task: from now on the list knows better, if it holds the task. */
  isStored?: boolean;
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Answers a press on a box at once, whatever the network does. A task that is done as a whole slides out, and is back
 * unharmed when it couldn't be saved; a repeating one stays where it is until the list is opened anew.
 */
export function useTicks(tasks: readonly TaskRecord[]) {
  const [ticks, setTicks] = useState<ReadonlyMap<string, Tick>>(new Map());
  const change = useCallback((id: string, tick: Tick | null) => {
    setTicks((now) => {
      const next = new Map(now);
      if (tick) next.set(id, tick);
      else next.delete(id);
      return next;
    });
  }, []);

  const today = useToday();
  const known = useRef(new WeakMap<TaskRecord, TaskRow>());
  const rowOf = useCallback(
    (task: TaskRecord): TaskRow => {
      const isDone = isDoneOn(today, task, store.userId ?? '');
      const row = known.current.get(task);
      if (row?.isDone === isDone) return row;
      const changed = { task, isDone, isLeaving: false };
      known.current.set(task, changed);
      return changed;
    },
    [today],
  );
  const listed = useMemo(() => tasks.map(rowOf), [tasks, rowOf]);
  const rows = useMemo(() => {
    const shown = [...listed];
    for (const tick of [...ticks.values()].sort((a, b) => a.place - b.place)) {
      const at = shown.findIndex((row) => row.task.id === tick.task.id);
      const task = shown[at]?.task ?? tick.task;
      const row = tick.isStored ? rowOf(task) : { task, isDone: tick.isDone, isLeaving: tick.isLeaving };
      if (at < 0) shown.splice(tick.place, 0, row);
      else shown[at] = row;
    }
    return shown;
  }, [listed, ticks, rowOf]);

  const latest = useRef(rows);
  latest.current = rows;

  const onTick = useCallback(
    async (task: TaskRecord, isDone: boolean) => {
      const place = latest.current.findIndex((row) => row.task.id === task.id);
      if (latest.current[place]?.isLeaving) return;
      const tick = { task, place, isDone, isLeaving: !task.isRecurrent };
      change(task.id, tick);
      await painted();
      if (isDone) AVModel.playTaskCheckOffSound();
      const day = dayText(localDay(Date.now()));
      const saving = TaskModel.onToggleTaskCompletionBox({ task, isCompleted: isDone, day });
      if (task.isRecurrent) {
        const changed = await saving;
        change(task.id, changed && { ...tick, task: changed, isStored: true });
        return;
      }
      const t = Ntrans.getAll();
      const said = Ntrans.getT(isDone ? t.moved_to_completed_tasks : t.moved_to_active_tasks);
      void saving.then((changed) => changed && showInAppNotification(said));
      await wait(LEAVING_MS);
      change(task.id, null);
    },
    [change],
  );
  return { rows, onTick };
}
