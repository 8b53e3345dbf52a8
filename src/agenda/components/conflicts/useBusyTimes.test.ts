import { renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { state } from '@/store/state';
import { useBusyTimes } from './useBusyTimes';

const asked: { id: string; answer: (times: []) => void }[] = [];
vi.mock('../../models/schedules', () => ({
  getBusyTimes: (id: string) => new Promise((answer) => asked.push({ id, answer })),
}));

const somebodyChangesATask = async () => {
  state.set({ tasks: [...state.get().tasks] });
  await new Promise((pause) => setTimeout(pause, 300));
};

test('the days of colleagues are looked up one by one, and once, whatever others change meanwhile', async () => {
  const question = { userIds: ['theo', 'lena'], start: Date.now() };
  const { result } = renderHook(() => useBusyTimes(question));
  for (let changes = 0; changes < 3; changes++) await somebodyChangesATask();
  expect(asked.map(({ id }) => id)).toEqual(['theo']);
  asked[0]?.answer([]);
  await expect.poll(() => asked.length).toBe(2);
  asked[1]?.answer([]);
  await expect.poll(() => result.current).toMatchObject({ busy: [], isWhole: true });
  await somebodyChangesATask();
  expect(asked.map(({ id }) => id)).toEqual(['theo', 'lena']);
});
