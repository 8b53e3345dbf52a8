let load = async (): Promise<void> => {};

/** In a browser the sign-in page is there before the rest of the app: what it asks for waits here. Rejects offline. */
export const wholeApp = (): Promise<void> => load();

/** Said by whoever draws the sign-in page first. */
export function comesLater(loader: () => Promise<void>): void {
  load = loader;
}

let enter: ((address: string) => void) | null = null;

/** Said by the sign-in page, which has the whole app behind it: a new page would have to load all of it again. */
export function entersInPlace(show: (address: string) => void): void {
  enter = show;
}

/** Shows the app in the place of the sign-in page. False: it has to be loaded anew. */
export function enterInPlace(address: string): boolean {
  const show = enter;
  enter = null;
  show?.(address);
  return !!show;
}
