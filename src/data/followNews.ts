import type { Stop } from '@/device/types';
import { reported } from '@/report';

/** A document or a query. */
interface Place {
  onSnapshot(onNext: () => void, onError: (error: Error) => void): Stop;
}

/** Tells of each change, but not of what is there at first. `what` is for the report of a failure. */
export function followNews(place: Place, onNews: () => void, what: string): Stop {
  let isKnown = false;
  const hear = () => {
    if (isKnown) onNews();
    isKnown = true;
  };
  return place.onSnapshot(hear, reported(what));
}
