import { type RefObject, useEffect, useImperativeHandle, useRef, useState } from 'react';
import type { EventEditorHandle } from '@/agenda/components/editor/EventEditor';
import type { HabitFormHandle } from '@/habits/components/editor/HabitForm';
import type { ItemEditorHandle } from '@/tasks/components/editor/editorProps';
import { type EditorId, ITEM_KINDS, type KindId } from './itemKinds';

interface Editors extends Partial<Record<EditorId, ItemEditorHandle | null>> {
  event?: EventEditorHandle | null;
  habit?: HabitFormHandle | null;
}

/**
 * The editors of the kinds that somebody has tried, of which one is shown. The others keep what was written in them
 * until the sheet closes; only the title goes along. `host` is told of all of them as if they were one.
 */
export function useEditors(firstKind: KindId, host: RefObject<ItemEditorHandle | null>) {
  const [kind, setKind] = useState(firstKind);
  const [itemKind, setItemKind] = useState<'task' | 'note'>(firstKind === 'NOTE' ? 'note' : 'task');
  const shown = ITEM_KINDS[kind].editor;
  const [begun, setBegun] = useState<readonly EditorId[]>([shown]);
  const editors = useRef<Editors>({});

  useImperativeHandle(host, () => ({
    onSaveItem: () => editors.current[shown]?.onSaveItem(),
    hasUnsavedWords: () => Object.values(editors.current).some((editor) => editor?.hasUnsavedWords()),
    giveUp: () => [editors.current.item, editors.current.event].forEach((editor) => void editor?.giveUp?.()),
    title: () => editors.current[shown]?.title() ?? '',
    takeTitle: (title) => editors.current[shown]?.takeTitle(title) ?? '',
  }));

  const left = useRef(shown);
  const title = useRef({ whole: '', taken: '' });
  useEffect(() => {
    const before = editors.current[left.current];
    if (left.current === shown) return;
    left.current = shown;
    const written = before?.title() ?? '';
    // Habits have room for less. On the way back the rest is there again.
    const whole = written === title.current.taken ? title.current.whole : written;
    before?.takeTitle('');
    title.current = { whole, taken: editors.current[shown]?.takeTitle(whole) ?? '' };
  }, [shown]);

  const chooseKind = (next: KindId): void => {
    setKind(next);
    if (next === 'TASK' || next === 'NOTE') setItemKind(next === 'NOTE' ? 'note' : 'task');
    setBegun((all) => [...new Set([...all, ITEM_KINDS[next].editor])]);
  };
  return { kind, itemKind, shown, begun, editors, chooseKind };
}
