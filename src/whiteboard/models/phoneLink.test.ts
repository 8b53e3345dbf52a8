import { expect, onTestFinished, test } from 'vitest';
import { NODE_TYPES } from '../records';
import { BoardEditor } from './BoardEditor';
import type { Act } from './boardActions';
import { makeNode } from './makeNode';
import { askPage, hearPhone } from './phoneLink';

/** A page with two notes and an arrow that somebody has bent, and what the phone around it sends. */
function pageInPhone() {
  const editor = new BoardEditor();
  const notes = [0, 300].map((x) => makeNode({ type: NODE_TYPES.STICKY_NOTE, x, y: 0, text: `at ${x}` }));
  editor.store.show({ nodes: notes });
  const [first = '', second = ''] = notes.map(({ id }) => id);
  editor.connect(first, second);
  editor.bendArrow(editor.store.board.connections[0]?.id ?? '', { x: 150, y: 80 });
  window.isInsideNorimApp = true;
  const stop = hearPhone(editor);
  onTestFinished(() => {
    stop();
    window.isInsideNorimApp = false;
  });
  const post = (data: string) => void window.dispatchEvent(new MessageEvent('message', { data }));
  const ask: Act = (name, ...told) => askPage(post, editor.describeSelection())(name, ...told);
  return { editor, first, ask, arrow: () => editor.store.board.connections[0] };
}

test('an arrow gets another colour, and its own bend back, by the same kind of message', () => {
  const { editor, ask, arrow } = pageInPhone();
  editor.selectArrow(arrow()?.id ?? '');
  ask('change', { stroke: 'red' });
  expect(arrow()).toMatchObject({ stroke: 'red', curve: { x: 150, y: 80 } });
  ask('straighten');
  expect(arrow()).toMatchObject({ stroke: 'red', curve: null });
  expect(editor.selectedArrow).toBe(arrow());
});

test('the phone orders, moves, copies, removes and takes back what is selected on the page', () => {
  const { editor, first, ask } = pageInPhone();
  const texts = () => editor.store.board.nodes.map(({ text }) => text);
  editor.select(first);
  ask('moveInOrder', 1);
  expect(texts()).toEqual(['at 300', 'at 0']);
  ask('nudge', { x: 40, y: 0 });
  expect(editor.selectedNodes[0]).toMatchObject({ x: 40, y: 0 });
  const width = editor.selectedNodes[0]?.width ?? 0;
  ask('reshape', { scale: 2 });
  // Its middle stays.
  expect(editor.selectedNodes[0]).toMatchObject({ x: 40 - width / 2, width: 2 * width });
  ask('undo');
  editor.select(first);
  ask('duplicate');
  expect(texts()).toEqual(['at 300', 'at 0', 'at 0']);
  ask('remove');
  ask('undo');
  ask('undo');
  expect(texts()).toEqual(['at 300', 'at 0']);
  ask('redo');
  expect(texts()).toEqual(['at 300', 'at 0', 'at 0']);
});

test('no page that has opened the phone’s preview draws in the name of its person', () => {
  const { editor } = pageInPhone();
  const origin = 'https://elsewhere.test';
  const post = (data: string) => void window.dispatchEvent(new MessageEvent('message', { data, origin }));
  askPage(post, editor.describeSelection())('add', makeNode({ type: NODE_TYPES.STICKY_NOTE, x: 0, y: 0, text: 'Hi' }));
  expect(editor.store.board.nodes).toHaveLength(2);
});
