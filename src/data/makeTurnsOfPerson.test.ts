import { expect, test, vi } from 'vitest';
import { state } from '@/store/state';
import { makeTurnsOfPerson } from './makeTurnsOfPerson';

test('who comes next waits for nothing that the last person was writing', async () => {
  const inTurn = makeTurnsOfPerson();
  const waiting = vi.fn(async () => {});
  state.changePerson('maya');
  void inTurn(() => new Promise(() => {}));
  void inTurn(waiting);
  state.changePerson('theo');
  await inTurn(async () => {});
  expect(waiting).not.toHaveBeenCalled();
});
