import { useEffect, useEffectEvent } from 'react';
import { channel } from '@/data/channel';

const news = channel<[path: string]>();

/** Documents that others have changed and no list of records follows, such as how far members have come. */
export const changedElsewhere = {
  subscribe: news.on,
  tell: news.tell,
};

/** Runs work when such a document has changed below this path. */
export function useChangesBelow(place: string, work: () => void): void {
  const hear = useEffectEvent((path: string) => {
    if (path.startsWith(place)) work();
  });
  useEffect(() => changedElsewhere.subscribe(hear), []);
}
