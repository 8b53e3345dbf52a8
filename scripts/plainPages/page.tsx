/*
 * Makes numbered items, draws one, and mounts a page's content behind a button. The content is
 * first rendered on the press, not when the page loads.
 */
import { type ComponentType, useState } from 'react';
import { createRoot } from 'react-dom/client';

declare global {
  /** Of tasks, or of cards in each column. */
  const COUNT: number;
}

export interface Item {
  text: string;
  minutes: number | null;
  cover: string | null;
}

/**
 * All values follow from the index, so each load gives the same items: number 5 has 20 minutes and
 * no cover, number 7 has 120 and a cover.
 */
export const items = (count: number, name: string): Item[] =>
  Array.from({ length: count }, (_, index) => ({
    text: `${name}${index} with some words of its own`,
    minutes: [null, 20, 60, 120][index % 4] ?? null,
    cover: index % 7 ? null : '#47738f',
  }));

export const Face = ({ item }: { item: Item }) => (
  <>
    {item.cover && <div className="cover" style={{ background: item.cover }} />}
    <span>{item.text}</span>
    {item.minutes && <small>{`${item.minutes} min`}</small>}
  </>
);

/** Behind a button, like the app's own pages. */
export function show(name: string, Content: ComponentType): void {
  const Page = () => {
    const [isOpen, setIsOpen] = useState(false);
    if (isOpen) return <Content />;
    return <button type="button" aria-label={name} onClick={() => setIsOpen(true)} />;
  };
  createRoot(document.body.appendChild(document.createElement('main'))).render(<Page />);
}
