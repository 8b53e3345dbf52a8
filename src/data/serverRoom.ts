import { channel } from './channel';

const waiting = new Set<unknown>();
const changes = channel();

/** Whether something waits until the backend's disk has room again. */
export const serverRoom = {
  isMissing: (): boolean => waiting.size > 0,
  subscribe: changes.on,
  note(who: unknown, isMissing: boolean): void {
    if (isMissing === waiting.has(who)) return;
    if (isMissing) waiting.add(who);
    else waiting.delete(who);
    changes.tell();
  },
};
