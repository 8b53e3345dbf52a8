/** A built page names their file (metro.config.js). While developing they come with all the rest. */
const file = document.getElementById('clients')?.getAttribute('href');
let areHere = !file;
let coming: Promise<void> | null = null;
let waiting: (() => void)[] = [];

function arrive(): void {
  areHere = true;
  const works = waiting;
  waiting = [];
  for (const work of works) work();
}

/** Soon after the first picture, or as soon as nothing can be done without them. Rejects without network. */
export function bringClients(): Promise<void> {
  coming ??= (file ? __loadBundleAsync(file) : Promise.resolve()).then(arrive).catch((error) => {
    coming = null;
    throw error;
  });
  return coming;
}

/**
 * Whoever may be faster than they are waits for them: `store.save` with what a person changes, each file that is loaded
 * later (src/shell/loadWholeApp.web.ts), and what begins by itself. Others would hear what the clients say of a lost
 * connection.
 */
export function clients(): typeof import('./clients').allClients {
  if (!areHere) throw Object.assign(new Error("The backend's clients have yet to come"), { code: 'unavailable' });
  return require('./clients').allClients;
}

/** For what begins by itself. */
export function whenClientsAreHere(work: () => void): void {
  if (areHere) work();
  else waiting.push(work);
}
