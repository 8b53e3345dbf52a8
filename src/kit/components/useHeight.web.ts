import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import type { ViewProps } from 'react-native';

const listeners = new WeakMap<Element, (height: number) => void>();

/** It hands the heights over as the browser has just found them. `onLayout` would ask for each, and lay the page out again. */
const observer =
  typeof ResizeObserver === 'undefined'
    ? null
    : new ResizeObserver((entries) => {
        for (const { target, borderBoxSize } of entries) listeners.get(target)?.(borderBoxSize[0]?.blockSize ?? 0);
      });

export function useHeight(view: RefObject<unknown>, tell: (height: number) => void): ViewProps {
  const latest = useEffectEvent(tell);
  useLayoutEffect(() => {
    const element = view.current as Element | null;
    if (!element) return;
    listeners.set(element, (height) => latest(height));
    observer?.observe(element);
    return () => observer?.unobserve(element);
  }, [view]);
  return {};
}
