import { render, screen, waitFor } from '@testing-library/react';
import { expect, onTestFinished, test } from 'vitest';
import { followFocus } from './focusPlaces';

const choose = 'Choose';

const List = ({ names, hasDate = true }: { names: string[]; hasDate?: boolean }) => (
  <main>
    {names.map((name) => (
      <div key={name}>
        <button type="button" aria-label={`Tick ${name}`} />
        <button type="button">{name}</button>
      </div>
    ))}
    {hasDate ? <input aria-label="Date" /> : <button type="button">{choose}</button>}
  </main>
);

const Undo = ({ steps }: { steps: number }) => <button type="button" aria-label="Undo" disabled={!steps} />;

const nameOf = (element: Element | null) => element?.getAttribute('aria-label') ?? element?.textContent;

test.each([
  ['a row in the middle', 'Tick Lamps', { names: ['Chairs', 'Cups'] }, 'Tick Cups'],
  ['the last control', 'Date', { names: ['Chairs'], hasDate: false }, 'Choose'],
  ['several rows at once', 'Chairs', { names: ['Cups'] }, 'Tick Cups'],
])('when %s goes, the next one takes the focus', async (_, name, next, expected) => {
  const stop = followFocus();
  onTestFinished(() => stop?.());
  // A test's page has no sizes.
  HTMLElement.prototype.getClientRects = () => [{}] as unknown as DOMRectList;
  const { rerender } = render(<List names={['Chairs', 'Lamps', 'Cups']} />);
  (screen.queryByText(name) ?? screen.getByLabelText(name)).focus();
  rerender(<List {...next} />);
  await waitFor(() => expect(nameOf(document.activeElement)).toBe(expected));
});

const Talk = ({ hasMore }: { hasMore: boolean }) => (
  <main>
    <button type="button" aria-label="History" />
    <input />
    {hasMore && <button type="button" aria-label="Show more" />}
  </main>
);

test('who has read a long talk to its end is not led to the field above it', async () => {
  const stop = followFocus();
  onTestFinished(() => stop?.());
  const { rerender } = render(<Talk hasMore />);
  screen.getByLabelText('Show more').focus();
  rerender(<Talk hasMore={false} />);
  await waitFor(() => expect(nameOf(document.activeElement)).toBe('History'));
});

test('a button that its own press switches off keeps the focus', async () => {
  const stop = followFocus();
  onTestFinished(() => stop?.());
  const { rerender } = render(<Undo steps={1} />);
  const button = screen.getByRole<HTMLButtonElement>('button');
  button.focus();
  rerender(<Undo steps={0} />);
  // A browser takes it from what is off once it draws.
  await waitFor(() => expect(button.disabled).toBe(false));
  expect(document.activeElement).toBe(button);
});
