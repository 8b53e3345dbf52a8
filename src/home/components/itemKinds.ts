import { Ntrans } from '@/translations/Ntrans';

export type KindId = 'TASK' | 'EVENT' | 'ROUTINE' | 'NOTE';
export type EditorId = 'item' | 'event' | 'habit';

interface ItemKind {
  name: string;
  /** "Create ___Task___": its last word stands between gaps. */
  sentence: string;
  /** Tasks and notes are written in the same one. */
  editor: EditorId;
  /** Events lie in calendars. */
  hasFolder: boolean;
}

const t = Ntrans.getAll();

/** What somebody can make, in the order in which it is offered. */
export const ITEM_KINDS: Record<KindId, ItemKind> = {
  TASK: { name: t.task, sentence: t.title_create_task, editor: 'item', hasFolder: true },
  EVENT: { name: t.Event, sentence: t.title_create_event, editor: 'event', hasFolder: false },
  ROUTINE: { name: t.routine, sentence: t.title_create_habit, editor: 'habit', hasFolder: true },
  NOTE: { name: t.note, sentence: t.title_create_note, editor: 'item', hasFolder: true },
};

export const KIND_IDS = Object.keys(ITEM_KINDS) as KindId[];
