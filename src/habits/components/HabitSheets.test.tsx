import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { LayerHost } from '@/kit/components/modals/Layer';
import { QuestionDialog } from '@/kit/components/modals/QuestionDialog';
import { askBeforeLeaving } from '@/kit/models/askBeforeClosing';
import { hearBrowserBack } from '@/navigation/browserBack';
import '@/shell/allModels';
import { type HabitRequest, habitDesk } from '../models/habitDesk';
import type { RoutineRecord } from '../records';
import { HabitSheets } from './HabitSheets';

// It looks for a gradient, which only phones have.
vi.mock('react-native-gifted-charts', () => ({}));

const run = { id: 'run', title: 'Run' } as RoutineRecord;

function openSheets(request: HabitRequest, os: 'ios' | 'web' = 'ios') {
  sim.reset({ os });
  render(
    <>
      <HabitSheets />
      <QuestionDialog />
      <LayerHost />
    </>,
  );
  act(() => habitDesk.open(request));
}

test('a phone follows a link without a question while a habit is being edited, as that stays open over all', async () => {
  openSheets({ show: 'editor', habit: run });
  fireEvent.change(await screen.findByDisplayValue('Run'), { target: { value: 'Run far' } });
  const leave = vi.fn();
  askBeforeLeaving(leave);
  expect(leave).toHaveBeenCalled();
  expect(screen.getByDisplayValue('Run far')).toBeTruthy();
});

test('whoever closes what they have written of a day is asked first', async () => {
  openSheets({ show: 'note', habit: run, day: '03-09-2026' });
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'Along the harbour' } });
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  fireEvent.click(await screen.findByText('Keep writing'));
  expect(screen.getByDisplayValue('Along the harbour')).toBeTruthy();
});

test('the browser’s back button leaves nothing of a habit over another page, and takes no words along', async () => {
  hearBrowserBack();
  history.replaceState({ idx: 2 }, '');
  const returned = vi.spyOn(history, 'go').mockReturnValue();
  const goBack = () => act(() => void dispatchEvent(new PopStateEvent('popstate', { state: { idx: 1 } })));
  const day = '03-09-2026';
  openSheets({ show: 'editor', habit: run }, 'web');
  for (const show of ['editor', 'count', 'insights', 'note'] as const) {
    act(() => habitDesk.open({ show, habit: run, day }));
    await screen.findByRole('dialog');
    goBack();
    expect(habitDesk.get()).toBe(null);
  }
  act(() => habitDesk.open({ show: 'note', habit: run, day }));
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'Along the harbour' } });
  goBack();
  await screen.findByText('Keep writing');
  expect(habitDesk.get()).not.toBe(null);
  await expect.poll(() => returned.mock.calls).toEqual([[1]]);
});

test('what was open of a habit when its person’s session ended lies over no page of whoever signs in next', async () => {
  openSheets({ show: 'note', habit: run, day: '03-09-2026' });
  await screen.findByRole('textbox');
  cleanup();
  expect(habitDesk.get()).toBe(null);
});
