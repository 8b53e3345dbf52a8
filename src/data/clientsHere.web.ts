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
 * Somebody may act before they have come. Then the page stands still, as it does for any script that is loaded in its
 * way: better than to lose what was done.
 */
function fetchAtOnce(address: string): void {
  const request = new XMLHttpRequest();
  request.open('GET', address, false);
  try {
    request.send();
  } catch {
    // Without a connection; the status stays 0.
  }
  // As the clients themselves would say it, so that what can wait does.
  if (request.status !== 200)
    throw Object.assign(new Error(`The backend's clients: ${request.status}`), { code: 'unavailable' });
  const script = document.createElement('script');
  script.textContent = request.responseText;
  document.head.append(script);
  areHere = true;
}

export function clients(): typeof import('./clients').allClients {
  if (file && !areHere) fetchAtOnce(file);
  return require('./clients').allClients;
}

/** For what begins by itself. What a person asks for may call the clients at any time. */
export function whenClientsAreHere(work: () => void): void {
  if (areHere) work();
  else waiting.push(work);
}
