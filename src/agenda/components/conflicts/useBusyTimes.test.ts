import { renderHook } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { state } from '@/store/state';
import { useBusyTimes } from './useBusyTimes';

const asked: { id: string; answer: (times: [] | Promise<never>) => void }[] = [];
beforeEach(() => void asked.splice(0));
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

test('who begins to plan offline learns of colleagues once there is a connection', async () => {
  state.set({ isOffline: true });
  const question = { userIds: ['theo'], start: Date.now() };
  const { result } = renderHook(() => useBusyTimes(question));
  await expect.poll(() => asked.length).toBe(1);
  asked[0]?.answer(Promise.reject(new Error('offline')));
  await expect.poll(() => result.current?.isWhole).toBe(false);
  state.set({ isOffline: false });
  await expect.poll(() => asked.length).toBe(2);
  asked[1]?.answer([]);
  await expect.poll(() => result.current?.isWhole).toBe(true);
});
