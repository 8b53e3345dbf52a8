/*
 * Runs the turns at one board on a fake clock, so seconds of waiting pass at once and the limits
 * can be checked to the millisecond. Savers queue through `wait`, do their work and call
 * `noteDone`, which hands the turn on. The first test covers a turn left to run out, the second
 * how turns are shared between networks.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { BoardTurns } from './BoardTurns';

const by = (person: string, network = person) => ({ person, network });

test('who lets their turn pass has others wait for it no second time', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const turns = new BoardTurns();
  const done: string[] = [];
  const save = (person: string) =>
    turns.wait('wall', by(person)).then(() => {
      done.push(person);
      turns.noteDone('wall', by(person));
    });
  turns.noteOvertaken('wall', by('eve'));
  void save('ann');
  void save('ben');
  // Eve's turn runs out at 1000 ms: 900 is still within it, 1100 past it.
  await vi.advanceTimersByTimeAsync(900);
  expect(done).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  expect(done).toEqual(['ann', 'ben']);
  turns.noteOvertaken('wall', by('eve'));
  // The clock stands still here, so this would hang if eve were given another turn.
  await save('ann');
  // Nor when it comes to her behind somebody else.
  turns.noteOvertaken('wall', by('ben'));
  void turns.wait('wall', by('eve')).then(() => turns.noteOvertaken('wall', by('eve')));
  void save('ann');
  turns.noteDone('wall', by('ben'));
  await vi.advanceTimersByTimeAsync(0);
  expect(done).toEqual(['ann', 'ben', 'ann', 'ann']);
});

test.each([1, 10])('a member with a dozen accounts keeps others waiting for one of them, be they %i', async (count) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const turns = new BoardTurns();
  /** Takes nearly all of each turn, and saves something after all. */
  const dawdle = async (saver: ReturnType<typeof by>): Promise<void> => {
    turns.noteOvertaken('wall', saver);
    await turns.wait('wall', saver);
    // Below the limit of 1000, so no dawdler is ever passed over as idle.
    await new Promise((soon) => setTimeout(soon, 900));
    turns.noteDone('wall', saver);
    return dawdle(saver);
  };
  for (let n = 0; n < 12; n++) void dawdle(by(`eve${n}`, 'cellar'));
  await vi.advanceTimersByTimeAsync(5000);
  const save = async (person: string) => {
    await turns.wait('wall', by(person, 'office'));
    await new Promise((soon) => setTimeout(soon, 20));
    turns.noteDone('wall', by(person));
  };
  for (let saves = 0; saves < 5; saves++) {
    const saved = vi.fn();
    for (let n = 0; n < count; n++) void save(`ann${n}`).then(saved);
    // At worst 900 ms of a turn just begun, then ten saves of 20 ms: 1100.
    await vi.advanceTimersByTimeAsync(1200);
    expect(saved).toHaveBeenCalledTimes(count);
  }
});
