import { beforeEach, expect, test } from 'vitest';
import { BoardEditor } from '../../models/BoardEditor';
import { makeNode } from '../../models/makeNode';
import { NODE_TYPES } from '../../records';
import type { BoardView } from '../../rules/boardView';
import { BoardPointers } from './BoardPointers';

let editor: BoardEditor;
let pointers: BoardPointers;
let view: { current: BoardView; move(view: BoardView): void };

/** The page shows the board from its corner on, with a note at 100, 100. */
beforeEach(() => {
  editor = new BoardEditor();
  editor.store.show({ nodes: [makeNode({ type: NODE_TYPES.STICKY_NOTE, x: 100, y: 100 })] });
  view = {
    current: { x: 0, y: 0, scale: 1 },
    move(next) {
      this.current = next;
    },
  };
  pointers = new BoardPointers(editor, view);
  const frame = Object.assign(document.createElement('div'), { setPointerCapture() {} });
  return pointers.attach(frame);
});

const at = (x: number, y: number, more: { pointerId?: number; pointerType?: string; type?: string } = {}) => ({
  type: 'pointerup',
  pointerType: 'mouse',
  pointerId: 1,
  button: 0,
  shiftKey: false,
  clientX: x,
  clientY: y,
  ...more,
});
const finger = (pointerId: number) => ({ pointerId, pointerType: 'touch' });
const note = () => editor.store.board.nodes[0];

test.each([
  ['carries a note', 'pointerup', 190, { x: 140, y: 100 }],
  ['trembles', 'pointerup', 152, { x: 100, y: 100 }],
  ['loses it to the system', 'pointercancel', 190, { x: 100, y: 100 }],
])('a mouse that %s', (_, type, x, place) => {
  pointers.press(at(150, 150));
  pointers.move(at(x, 150));
  pointers.end(at(x, 150, { type }));
  expect(note()).toMatchObject(place);
  expect(editor.state.nodeIds).toEqual([note()?.id]);
});

test('a second finger zooms: the first one has neither chosen nor moved anything', () => {
  pointers.press(at(150, 150, finger(1)));
  pointers.move(at(190, 150, finger(1)));
  pointers.press(at(290, 150, finger(2)));
  pointers.move(at(390, 150, finger(2)));
  expect(view.current.scale).toBe(2);
  for (const id of [1, 2]) pointers.end(at(390, 150, finger(id)));
  expect(note()).toMatchObject({ x: 100, y: 100 });
  expect(editor.state.nodeIds).toEqual([]);
});

test('a tool puts its node where the press ends, and a second tap on a note types in it', () => {
  editor.hold(makeNode({ type: NODE_TYPES.STICKY_NOTE }));
  pointers.press(at(400, 300));
  pointers.end(at(500, 300));
  expect(editor.store.board.nodes[1]).toMatchObject({ x: 450, y: 250 });
  editor.selectNothing();
  for (const editing of [null, note()?.id]) {
    pointers.press(at(150, 150, finger(1)));
    pointers.end(at(150, 150, finger(1)));
    expect(editor.state.editingId).toBe(editing);
  }
});
