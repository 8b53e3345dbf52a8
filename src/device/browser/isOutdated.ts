/** The build names the page's first script after its content. While developing there is none. */
const FIRST_SCRIPT = /\/index-[0-9a-f]{20,}\.js/;
const RELOADED_FOR = 'RELOADED_FOR';

/**
 * Whether the server has a newer app by now; the files that this page still wants may be gone. Says so once for each
 * newer one: a page that comes back old from somebody's cache must not be loaded over and over.
 */
export async function isOutdated(): Promise<boolean> {
  const nameIn = (html: string) => FIRST_SCRIPT.exec(html)?.[0];
  const own = nameIn(document.documentElement.outerHTML);
  if (!own) return false;
  const page = await fetch(location.pathname, { cache: 'no-store' }).then(
    (answer) => answer.text(),
    () => '',
  );
  const newest = nameIn(page);
  if (!newest || newest === own || sessionStorage.getItem(RELOADED_FOR) === newest) return false;
  sessionStorage.setItem(RELOADED_FOR, newest);
  return true;
}
