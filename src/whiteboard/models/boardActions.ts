import {
  type BoardSelectionMessage,
  type CanvasActionType,
  CANVAS_ACTION_TYPES as MESSAGES,
  type Point,
  type WhiteboardConnection,
  type WhiteboardNode,
} from '../records';
import type { ArrowPart } from '../rules/arrowPath';
import { type Look, lookIn } from '../rules/boardChanges';
import type { BoardEditor, Pen } from './BoardEditor';

/** What each action has to be told. */
interface Told {
  undo: [];
  redo: [];
  changePen: [pen: Pen];
  takePen: [isOn: boolean];
  add: [node: WhiteboardNode];
  /** These are about what is selected. */
  change: [look: Look];
  straighten: [];
  group: [];
  frame: [];
  moveInOrder: [direction: 1 | -1];
  connect: [];
  duplicate: [];
  copy: [];
  paste: [];
  type: [];
  nudge: [offset: Point];
  nudgeArrow: [part: ArrowPart, offset: Point];
  reshape: [change: { scale?: number; turn?: number }];
  remove: [];
  removeFree: [];
}

type ActionName = keyof Told;

/** What the bars call, in the browser as on a phone. */
export type Act = <Name extends ActionName>(name: Name, ...told: Told[Name]) => void;

/** Where the focus is when a key is pressed. */
export interface KeyPlace {
  /** On the board itself, or on something in its list. */
  isOnBoard: boolean;
  /** Somebody has come to a button by keys, and means that one. Who has clicked it looks at the board again. */
  isOnButton: boolean;
  /** Somebody has selected words on the page, such as the board's title. */
  hasWords: boolean;
}

interface BoardAction<Data extends unknown[]> {
  act: (editor: BoardEditor, ...told: Data) => void;
  /** With what each of them tells it. */
  keys?: Readonly<Record<string, Data>>;
  /** Else these keys are the page's own. */
  isMeant?: (place: KeyPlace, editor: BoardEditor) => boolean;
  /** Without one the phone's bars don't offer it. */
  message?: PhoneMessage<Data>;
}

/** As it goes from the phone's bars to the board's page, each of which may be of another year. */
interface PhoneMessage<Data extends unknown[]> {
  type: CanvasActionType;
  write: (selection: BoardSelectionMessage, ...told: Data) => unknown;
  /** Null if it asks for something else. */
  read: (sent: unknown, editor: BoardEditor) => Data | null;
}

/** For an action that needn't be told anything. */
const bare = (
  type: CanvasActionType,
  write: (selection: BoardSelectionMessage) => unknown = () => ({}),
): PhoneMessage<[]> => ({ type, write, read: () => [] });

/** For one that is told just what is sent. */
const plain = <Data>(type: CanvasActionType): PhoneMessage<[Data]> => ({
  type,
  write: (_, data) => data,
  read: (sent) => [sent as Data],
});

const subjectOf = ({ selectedArrow, selectedNode }: BoardSelectionMessage) => selectedArrow ?? selectedNode;

const STEP = 10;
const hasNodes = ({ isOnBoard }: KeyPlace, { state }: BoardEditor): boolean => isOnBoard && state.nodeIds.length > 0;
const hasAny = (place: KeyPlace, editor: BoardEditor): boolean =>
  hasNodes(place, editor) || (place.isOnBoard && !!editor.selectedArrow);

/** All that can be done to a board by its bars, by keys and from the phone's bars: one record for each action. */
export const BOARD_ACTIONS: { readonly [Name in ActionName]: BoardAction<Told[Name]> } = {
  undo: {
    act: (editor) => editor.undo(),
    keys: { 'control+z': [] },
    message: bare(MESSAGES.UNDO),
  },
  redo: {
    act: (editor) => editor.redo(),
    keys: { 'control+shift+z': [] },
    message: bare(MESSAGES.REDO),
  },
  changePen: {
    act: (editor, pen) => editor.set({ pen }),
    message: plain(MESSAGES.UPDATE_PEN_PROPS),
  },
  takePen: {
    act: (editor, isOn) => editor.takePen(isOn),
    message: plain(MESSAGES.PEN_ENABLED),
  },
  add: {
    act: (editor, node) => editor.add(node),
    message: plain(MESSAGES.NODE),
  },
  /** Gives an arrow back the bend that follows from its ends. */
  straighten: {
    act: (editor) => editor.straighten(),
    message: {
      type: MESSAGES.UPDATE_NODE,
      write: ({ selectedArrow }) => ({ ...selectedArrow, curve: null }),
      read: (sent, { selectedArrow }) =>
        selectedArrow?.curve && (sent as Partial<WhiteboardConnection>).curve === null ? [] : null,
    },
  },
  change: {
    act: (editor, look) => editor.update(look),
    message: {
      type: MESSAGES.UPDATE_NODE,
      write: (selection, look) => ({ ...subjectOf(selection), ...look }),
      read(sent, editor) {
        const look = lookIn(sent as object, editor.selectedArrow ?? editor.selectedNodes[0]);
        return Object.keys(look).length ? [look] : null;
      },
    },
  },
  group: {
    act: (editor) => editor.group(),
    message: bare(MESSAGES.GROUP_NODES),
  },
  frame: {
    act: (editor) => editor.frameAround(),
  },
  moveInOrder: {
    act: (editor, direction) => editor.moveInOrder(direction),
    message: {
      type: MESSAGES.MOVE_NODE_ZINDEX,
      write: ({ selectedNode }, direction) => ({ node: selectedNode, zIndex: direction }),
      read: (sent) => [(sent as { zIndex: number }).zIndex > 0 ? 1 : -1],
    },
  },
  /** The page asks what the arrow shall lead to: the phone doesn't know what else is there. */
  connect: {
    act: (editor) => editor.set({ isConnecting: true }),
    message: bare(MESSAGES.CONNECT_NODE),
  },
  duplicate: {
    act: (editor) => editor.duplicate(),
    message: bare(MESSAGES.DUPLICATE_NODE, ({ selectedNode }) => selectedNode ?? {}),
  },
  copy: {
    act: (editor) => editor.copy(),
    keys: { 'control+c': [] },
    isMeant: ({ hasWords }, { state }) => state.nodeIds.length > 0 && !hasWords,
  },
  paste: {
    act: (editor) => editor.paste(),
    keys: { 'control+v': [] },
  },
  type: {
    act: (editor) => editor.edit(editor.state.nodeIds[0] ?? ''),
    keys: { enter: [] },
    isMeant: (place, editor) => hasNodes(place, editor) && editor.state.nodeIds.length === 1,
  },
  nudge: {
    act: (editor, offset) => editor.nudge(offset),
    keys: {
      arrowleft: [{ x: -STEP, y: 0 }],
      arrowright: [{ x: STEP, y: 0 }],
      arrowup: [{ x: 0, y: -STEP }],
      arrowdown: [{ x: 0, y: STEP }],
    },
    isMeant: hasAny,
    message: plain(MESSAGES.MOVE_NODE),
  },
  nudgeArrow: {
    act: (editor, part, offset) => editor.nudgeArrow(part, offset),
    message: {
      type: MESSAGES.PULL_ARROW,
      write: (_, part, offset) => ({ part, offset }),
      read(sent) {
        const { part, offset } = sent as { part: ArrowPart; offset: Point };
        return [part, offset];
      },
    },
  },
  reshape: {
    act: (editor, change) => editor.reshapeBy(change),
    message: plain(MESSAGES.RESHAPE_NODE),
  },
  remove: {
    act: (editor) => editor.remove(),
    message: bare(MESSAGES.REMOVE_NODE, (selection) => subjectOf(selection)?.id ?? ''),
  },
  /** A key is quickly pressed: what is locked stays. */
  removeFree: {
    act: (editor) => editor.removeFree(),
    keys: { delete: [], backspace: [] },
    isMeant: ({ isOnButton }) => !isOnButton,
  },
};

/** For bars beside the board itself. */
export const actOn =
  (editor: BoardEditor): Act =>
  (name, ...told) =>
    BOARD_ACTIONS[name].act(editor, ...told);

/** Does the first action that `read` finds asked for, and tells whether there was one. */
export function actAsAsked(
  editor: BoardEditor,
  read: <Data extends unknown[]>(action: BoardAction<Data>) => Data | null | undefined,
): boolean {
  const isDone = <Name extends ActionName>(name: Name) => {
    const action = BOARD_ACTIONS[name];
    const told = read(action);
    if (told) action.act(editor, ...told);
    return !!told;
  };
  return (Object.keys(BOARD_ACTIONS) as ActionName[]).some(isDone);
}
