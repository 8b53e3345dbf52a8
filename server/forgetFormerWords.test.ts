/*
 * Starts a backend on a temporary folder, stores a history with a move between folders and a plain
 * edit, and checks that the cleaning strips only the move's changes.
 */
import { expect, test } from 'vitest';
import { startBackend } from './app';
import { forgetFormerWords } from './forgetFormerWords';
import { readSettings } from './settings';
import { temporaryFolder } from './testing/temporaryFolder';

test('a task’s earlier history tells no longer what was written in the folder from which it comes', async () => {
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  const { backend, close } = await startBackend(settings);
  // Here goalId is old text, not the changed property: its path ends in oldValue, so this entry
  // must stay whole.
  const edit = { 0: { changedProp: 'text', oldValue: 'goalId', newValue: 'Ask Tom' } };
  const move = {
    0: { changedProp: 'goalId', oldValue: 'home' },
    1: { changedProp: 'details', oldValue: 'He is broke' },
  };
  const history = { early: { message: 'Modified', array: move }, late: { message: 'goalId', array: edit } };
  backend.tree.update(backend.tree.prepare({ 'task_history/team/ask': history }));
  // While this mark stands, forgetFormerWords returns before it looks at any history.
  await backend.data.change(async (change) => change.remove('backend_state/former_words'));
  await forgetFormerWords(backend);
  expect(backend.tree.get('task_history/team/ask')).toEqual({ ...history, early: { message: 'Modified' } });
  await close();
});
