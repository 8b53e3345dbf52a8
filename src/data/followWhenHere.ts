import type { Stop } from '@/device/types';
import { whenClientsAreHere } from './clientsHere';

/** For what the first picture follows by itself. */
export function followWhenHere(follow: () => Stop): Stop {
  let stop: Stop = () => {};
  let isStopped = false;
  whenClientsAreHere(() => {
    if (!isStopped) stop = follow();
  });
  return () => {
    isStopped = true;
    stop();
  };
}
