import { useEffect, useEffectEvent } from 'react';
import { channel } from '@/data/channel';
import { withPauses } from '@/data/withPauses';

const news = channel<[path: string]>();

/** Documents that others have changed and no list of records follows, such as how far members have come. */
export const changedElsewhere = {
  subscribe: news.on,
  tell: news.tell,
};

/** Runs work when such a document has changed below this path. */
export function useChangesBelow(place: string, work: () => unknown): void {
  const isBelow = useEffectEvent((path: string) => path.startsWith(place));
  const workNow = useEffectEvent(() => work());
  useEffect(
    () =>
      withPauses(
        () => workNow(),
        // One change may name hundreds.
        (ask) => changedElsewhere.subscribe((path) => isBelow(path) && ask()),
      ),
    [],
  );
}
