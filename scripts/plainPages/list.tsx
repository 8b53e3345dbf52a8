/*
 * Draws a page of generated tasks with a search field above a virtualized list, where pressing a
 * task's box flips its state. All tasks stay in the state of one component, what the search finds
 * is worked out anew on each render, and a memoized row is drawn again only when its own task
 * changes.
 */
import { memo, useCallback, useState } from 'react';
import { Virtuoso } from 'react-virtuoso';
import { Face, type Item, items, show } from './page';

const TASKS = items(COUNT, 'Task ').map((item) => ({ ...item, isDone: false }));

/** Told so, the library draws them at once instead of measuring a first one. */
const IN_VIEW = 15;

type Task = (typeof TASKS)[number];

function List() {
  const [tasks, setTasks] = useState(TASKS);
  const [words, setWords] = useState('');
  const tick = useCallback(({ text }: Item) => {
    // Tasks that aren't pressed keep their identity, so their rows skip the render.
    setTasks((all) => all.map((task) => (task.text === text ? { ...task, isDone: !task.isDone } : task)));
  }, []);
  const found = tasks.filter(({ text }) => text.toLowerCase().includes(words.toLowerCase()));
  return (
    <>
      <input placeholder="Search..." value={words} onChange={({ target }) => setWords(target.value)} />
      <Virtuoso
        style={{ height: 780 }}
        data={found}
        initialItemCount={Math.min(IN_VIEW, found.length)}
        itemContent={(_, task) => <Row task={task} onTick={tick} />}
      />
    </>
  );
}

const Row = memo(({ task, onTick }: { task: Task; onTick(task: Task): void }) => (
  <div className="card">
    <button
      type="button"
      role="checkbox"
      aria-label={task.text}
      aria-checked={task.isDone}
      onClick={() => onTick(task)}
    />
    <Face item={task} />
  </div>
));

show('Tasks', List);
