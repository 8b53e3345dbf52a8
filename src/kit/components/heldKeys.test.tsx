import { createEvent, fireEvent, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { pressKeysOnce } from './heldKeys';

test.each([
  ['button', 'Enter', 1],
  ['checkbox', ' ', 1],
  ['button', 'Escape', 1],
  ['button', 'ArrowDown', 3],
  ['line', ' ', 3],
  ['line', 'Enter', 1],
  ['page', 'Enter', 3],
])('on a %s, a held %j is heard as often as it should', (name, key, times) => {
  const stop = pressKeysOnce();
  onTestFinished(() => stop?.());
  const hear = vi.fn();
  render(
    <form onKeyDown={hear}>
      <button type="button" aria-label="button" />
      <input type="checkbox" aria-label="checkbox" />
      <input aria-label="line" />
      <textarea aria-label="page" />
    </form>,
  );
  const target = screen.getByLabelText(name);
  for (const repeat of [false, true, true]) {
    const event = createEvent.keyDown(target, { key, repeat });
    fireEvent(target, event);
    expect(event.defaultPrevented).toBe(repeat && times === 1);
  }
  expect(hear).toHaveBeenCalledTimes(times);
});
