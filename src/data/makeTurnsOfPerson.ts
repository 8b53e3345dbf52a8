import { store } from '@/store/store';
import { makeTurnsByName } from './inTurn';

/**
 * A queue of work that writes to the backend. Whatever somebody was writing when they signed out ends once they are back, and
 * whoever uses the phone next would wait for that.
 */
export function makeTurnsOfPerson(): <T>(work: () => Promise<T>) => Promise<T> {
  const inTurn = makeTurnsByName();
  return (work) => inTurn(store.userId ?? '', work);
}
