let load = async (): Promise<void> => {};

/** In a browser the sign-in page is there before the rest of the app: what it asks for waits here. Rejects offline. */
export const wholeApp = (): Promise<void> => load();

/** Said by whoever draws the sign-in page first. */
export function comesLater(loader: () => Promise<void>): void {
  load = loader;
}
