import { expect, onTestFinished, test, vi } from 'vitest';
import { BoardTurns } from './BoardTurns';

test('who lets their turn pass has others wait for it no second time', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const turns = new BoardTurns();
  const done: string[] = [];
  const save = (person: string) =>
    turns.wait('wall', person).then(() => {
      done.push(person);
      turns.noteDone('wall', person);
    });
  turns.noteOvertaken('wall', 'eve');
  void save('ann');
  void save('ben');
  await vi.advanceTimersByTimeAsync(900);
  expect(done).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  expect(done).toEqual(['ann', 'ben']);
  turns.noteOvertaken('wall', 'eve');
  await save('ann');
  // Nor when it comes to her behind somebody else.
  turns.noteOvertaken('wall', 'ben');
  void turns.wait('wall', 'eve').then(() => turns.noteOvertaken('wall', 'eve'));
  void save('ann');
  turns.noteDone('wall', 'ben');
  await vi.advanceTimersByTimeAsync(0);
  expect(done).toEqual(['ann', 'ben', 'ann', 'ann']);
});
