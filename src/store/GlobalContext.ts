import { type ComponentType, createElement, useSyncExternalStore } from 'react';
import type { GlobalState } from './state';
import { store } from './store';

/**
 * A part of the client store. The view is drawn again only when that part changes, so choose what is there rather
 * than making something new: `useGlobal(({ tasks }) => tasks)`.
 */
export function useGlobal(): GlobalState;
export function useGlobal<Part>(choose: (global: GlobalState) => Part): Part;
export function useGlobal(choose: (global: GlobalState) => unknown = (global) => global): unknown {
  const read = () => choose(store.get());
  return useSyncExternalStore(store.subscribe, read, read);
}

/** Gives a screen the whole client store as `global`. It is drawn again at each change, its memoised cells are not. */
export function withGlobalContext<Props extends { global: GlobalState }>(
  Component: ComponentType<Props>,
): ComponentType<Omit<Props, 'global'>> {
  return function WithGlobal(props) {
    return createElement(Component, { ...props, global: useGlobal() } as Props);
  };
}
