import type { Stop } from '@/device/types';
import { reported } from '@/report';
import { withPauses } from './withPauses';

/** A document or a query. */
interface Place {
  onSnapshot(onNext: () => void, onError: (error: Error) => void): Stop;
}

/** Tells of each change, but not of what is there at first. `what` is for the report of a failure. */
export function followNews(place: Place, onNews: () => unknown, what: string): Stop {
  let isKnown = false;
  return withPauses(onNews, (ask) => {
    const hear = () => {
      if (isKnown) ask();
      isKnown = true;
    };
    return place.onSnapshot(hear, reported(what));
  });
}
