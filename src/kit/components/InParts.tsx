import { type ReactNode, useState } from 'react';
import { laidOutAtOnce } from '../rules/laidOutAtOnce';
import { ShowMore } from './ShowMore';

const AT_ONCE = 100;
/** Of what has just been added behind the others: nobody would see that it was. */
const MOST_NEW = 10;

interface InPartsProps<Item> {
  items: readonly Item[];
  /** Fewer where many such lists stand on one page. What is new there stands among the others. */
  atOnce?: number;
  /** Draws one of them. */
  children: (item: Item) => ReactNode;
}

/** For what one record lists within a page that scrolls by itself: somebody else may have put ten thousand there. */
export function InParts<Item>({ items, atOnce = AT_ONCE, children }: InPartsProps<Item>) {
  const [most, setMost] = useState(atOnce);
  const [known, setKnown] = useState(items.length);
  // A list that is read later isn't new.
  if (!known && items.length) setKnown(items.length);
  const shown = laidOutAtOnce(items.slice(0, most), 1 + (most - atOnce) / AT_ONCE);
  return (
    <>
      {shown.map(children)}
      {items.length > shown.length && <ShowMore onPress={() => setMost(most + AT_ONCE)} />}
      {atOnce === AT_ONCE && items.slice(Math.max(shown.length, known)).slice(-MOST_NEW).map(children)}
    </>
  );
}
