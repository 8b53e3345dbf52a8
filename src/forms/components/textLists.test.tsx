import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LayerHost } from '@/kit/components/modals/Layer';
import { QuestionDialog } from '@/kit/components/modals/QuestionDialog';
import '@/shell/allModels';
import { GrowingList } from './GrowingList';
import { NorimAutoCompleteTextInput } from './NorimAutoCompleteTextInput';

beforeEach(() => {
  vi.useFakeTimers();
  sim.reset();
});
afterEach(() => {
  vi.useRealTimers();
});
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));

test('a suggestion can be tapped slowly, although the field has lost the focus by then', () => {
  const onChangeText = vi.fn();
  render(<NorimAutoCompleteTextInput suggestions={['Learn to swim']} onChangeText={onChangeText} />);
  const field = screen.getByRole('textbox');
  fireEvent.change(field, { target: { value: 'swim \u{1F3CA}' } });
  expect(onChangeText).toHaveBeenLastCalledWith('swim ');

  const suggestion = screen.getByRole('button', { name: 'Learn to swim' });
  const finger = [{ identifier: 1, target: suggestion, pageX: 9, pageY: 9, clientX: 9, clientY: 9, force: 1 }];
  fireEvent.touchStart(suggestion, { touches: finger, changedTouches: finger });
  act(() => field.blur());
  pass(2000);
  fireEvent.touchEnd(suggestion, { touches: [], changedTouches: finger });
  fireEvent.click(suggestion);
  expect(onChangeText).toHaveBeenLastCalledWith('Learn to swim');
  expect(screen.queryByRole('button', { name: 'Learn to swim' })).toBeNull();
});

test('the suggestions go with the focus', () => {
  render(<NorimAutoCompleteTextInput suggestions={['Learn to swim']} onChangeText={() => {}} />);
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'learn' } });
  act(() => screen.getByRole('textbox').blur());
  pass(1000);
  expect(screen.queryByRole('button', { name: 'Learn to swim' })).toBeNull();
});

test('a list of texts tells what stands in it, also what nobody has confirmed, in its order', () => {
  const onChange = vi.fn();
  const view = () => (
    <>
      <GrowingList list={['Soup', 'Bread', 'Soup']} placeholder="More" onChange={(list) => onChange(list.join())} />
      <QuestionDialog />
      <LayerHost />
    </>
  );
  render(view());
  const field = screen.getByRole('textbox');
  const submit = (text: string) => {
    fireEvent.change(field, { target: { value: text } });
    fireEvent.keyDown(field, { key: 'Enter' });
  };
  submit(' Cake');
  expect(field).toHaveProperty('value', '');
  fireEvent.change(field, { target: { value: 'Tea' } });
  fireEvent.keyDown(screen.getByRole('slider', { name: /Bread/ }), { key: 'ArrowUp' });
  fireEvent.click(screen.getAllByRole('button', { name: 'Delete: Soup' })[0] as Element);
  pass(1000);
  fireEvent.click(screen.getByText('Delete'));
  pass(1000);
  expect(onChange.mock.calls.flat()).toEqual([
    'Soup,Bread,Soup,Cake',
    'Soup,Bread,Soup,Cake',
    'Soup,Bread,Soup,Cake,Tea',
    'Bread,Soup,Soup,Cake,Tea',
    'Bread,Soup,Cake,Tea',
  ]);
});
