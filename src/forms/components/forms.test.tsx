import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LayerHost } from '@/kit/components/modals/Layer';
import { QuestionDialog } from '@/kit/components/modals/QuestionDialog';
import '@/shell/allModels';
import { EditableChoice } from './EditableChoice';
import { FormInput } from './FormInput';
import { GrowingTextField } from './GrowingTextField';
import { NorimNumericInput } from './NorimNumericInput';
import { NorimTextField } from './NorimTextField';
import { TextSheet } from './TextSheet';

beforeEach(() => {
  vi.useFakeTimers();
  sim.reset();
});
afterEach(() => {
  vi.useRealTimers();
});

/** In two steps: what the first timers change starts timers of its own. */
const pass = (ms: number) => {
  act(() => vi.advanceTimersByTime(1));
  act(() => vi.advanceTimersByTime(ms));
};

test('each opening of the input sheet starts from its own text, also from none', () => {
  const onConfirm = vi.fn();
  const sheet = (show: boolean, currentText?: string) => (
    <>
      <TextSheet visible={show} title="Name" currentText={currentText} onConfirm={onConfirm} />
      <LayerHost />
    </>
  );
  const { rerender } = render(sheet(true, 'first'));
  const answer = () => {
    pass(1000);
    fireEvent.click(screen.getByText('OK'));
    return onConfirm.mock.lastCall?.[0];
  };
  pass(1000);
  fireEvent.change(screen.getByLabelText('Name', { selector: 'input' }), { target: { value: 'edited' } });
  expect(answer()).toBe('edited');
  for (const text of ['second', undefined]) {
    rerender(sheet(false));
    pass(1000);
    rerender(sheet(true, text));
    expect(answer()).toBe(text ?? '');
  }
});

test('whoever presses beside a sheet with a long text that they have written is asked first', () => {
  const onCancel = vi.fn();
  render(
    <>
      <TextSheet visible multiline title="Story" currentText="Oak" onCancel={onCancel} />
      <QuestionDialog />
      <LayerHost />
    </>,
  );
  pass(1000);
  const field = screen.getByLabelText('Story', { selector: 'textarea' });
  const close = () => {
    fireEvent.click(screen.getByRole('button', { name: 'Close' }));
    pass(1000);
  };
  fireEvent.change(field, { target: { value: 'Oak from Turku' } });
  close();
  expect(onCancel).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Keep writing'));
  pass(1000);
  expect(field).toHaveProperty('value', 'Oak from Turku');
  fireEvent.change(field, { target: { value: 'Oak' } });
  close();
  expect(onCancel).toHaveBeenCalled();
});

test.each(['3,5', '٣٫٥'])('whatever the keyboard offers for it, a fraction can be entered: %s', (value) => {
  const onConfirm = vi.fn();
  render(
    <>
      <TextSheet visible isNumeric title="Distance" onConfirm={onConfirm} />
      <LayerHost />
    </>,
  );
  pass(1000);
  fireEvent.change(screen.getByLabelText('Distance', { selector: 'input' }), { target: { value } });
  fireEvent.click(screen.getByText('OK'));
  expect(onConfirm).toHaveBeenCalledWith('3.5');
});

test.each([
  ['a form', <FormInput key="" value="Bread" maxLength={5} />],
  ['a chat', <GrowingTextField key="" label="Say" value="Bread" maxLength={5} onChangeText={vi.fn()} />],
  ['a booking', <NorimTextField key="" multiline value="Bread" maxLength={5} onChangeText={vi.fn()} />],
  ['a sheet', <TextSheet key="" visible multiline currentText="Bread" limit={5} />],
])('a field of %s says that no more fits in, as a pasted text has lost its end', (_, field) => {
  render(
    <>
      {field}
      <LayerHost />
    </>,
  );
  pass(1000);
  expect(screen.getByText('5/5')).toBeTruthy();
});

test('an address that was copied out of an Arabic text can be used', () => {
  const onChangeText = vi.fn();
  render(<NorimTextField placeholder="Email" inputMode="email" onChangeText={onChangeText} />);
  fireEvent.change(screen.getByLabelText('Email'), { target: { value: '\u2068layla@norim.test\u2069' } });
  expect(onChangeText).toHaveBeenCalledWith('layla@norim.test');
});

test('a held button counts on until it is let go or gone', () => {
  const getCount = vi.fn();
  const { unmount } = render(<NorimNumericInput value={47} unit="times" getCount={getCount} />);
  const hold = () => {
    fireEvent.mouseDown(screen.getByRole('button', { name: '+1 times' }), { button: 0, buttons: 1 });
    pass(1300);
  };
  hold();
  fireEvent.mouseUp(screen.getByRole('button', { name: '+1 times' }), { button: 0 });
  expect(getCount.mock.calls.map(([count]) => count)).toEqual([48, 49, 50, 50]);
  pass(1000);
  expect(getCount).toHaveBeenCalledTimes(4);

  fireEvent.mouseDown(screen.getByRole('button', { name: '−1 times' }), { button: 0, buttons: 1 });
  pass(800);
  unmount();
  const before = getCount.mock.calls.length;
  expect(before).toBeGreaterThan(4);
  pass(2000);
  expect(getCount).toHaveBeenCalledTimes(before);
});

test('editing the choices of a read-only row keeps those that it hides, and a press beside it loses nothing', () => {
  const choices = ['Low', 'High', 'None'].map((title, id) => ({ id, title, text: title, color: '#123456' }));
  const onPersistChanges = vi.fn();
  render(
    <>
      <EditableChoice isReadOnly valuesArray={choices} value={{ id: 1 }} onPersistChanges={onPersistChanges} />
      <QuestionDialog />
      <LayerHost />
    </>,
  );
  expect(screen.getAllByRole('radio').map((pill) => pill.textContent)).toEqual(['High']);
  fireEvent.click(screen.getByText('Edit values'));
  pass(1000);
  fireEvent.click(screen.getByText('Save'));
  pass(1000);
  expect(onPersistChanges).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('OK'));
  expect(onPersistChanges).toHaveBeenCalledWith(choices, choices);

  pass(1000);
  fireEvent.click(screen.getByText('Edit values'));
  pass(1000);
  fireEvent.keyDown(screen.getByRole('slider', { name: /Low/ }), { key: 'ArrowDown' });
  pass(1000);
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  fireEvent.click(screen.getByText('Keep writing'));
  pass(1000);
  fireEvent.click(screen.getByText('Save'));
  pass(1000);
  fireEvent.click(screen.getByText('OK'));
  const [low, high, none] = choices;
  expect(onPersistChanges).toHaveBeenLastCalledWith([high, low, none], choices);
});

test('of thousands of choices that a member has added the first stand side by side', () => {
  const choices = Array.from({ length: 5000 }, (_, id) => ({ id, text: `Choice ${id}` }));
  render(<EditableChoice valuesArray={choices} />);
  expect(screen.getAllByRole('radio').length).toBeLessThan(200);
});

test('whatever somebody types stays in its field, and what none can lay out is only read', () => {
  const tangled = 'अಅ'.repeat(1500);
  const { rerender } = render(<FormInput value="Glossary" />);
  fireEvent.change(screen.getByRole('textbox'), { target: { value: tangled } });
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe(tangled);
  rerender(<FormInput key="opened" value={tangled} />);
  expect(screen.queryByRole('textbox')).toBeNull();
  screen.getByText(/^अಅ/);
  rerender(
    <>
      <TextSheet visible title="Step" currentText={tangled} />
      <LayerHost />
    </>,
  );
  pass(1000);
  expect(screen.queryByRole('textbox')).toBeNull();
  screen.getByText(/^अಅ/);
});
