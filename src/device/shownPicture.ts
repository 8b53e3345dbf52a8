import { backendUrl, hostedProject } from '@/configuration';
import { isWebAddress, pictureThroughBackend } from './rules/links';

/** Whatever asks for it hears that there is no picture. */
const NONE = 'about:blank';

/**
 * Anybody names pictures for others to see. Other servers would learn from where somebody looks, and a drawing of a few
 * bytes can stop the page, or one of a few kB fill a phone's memory at each start. So the backend fetches them; a hosted
 * project has nobody who would do that. What stands in its own address ("data:") nobody has looked through.
 */
export function shownPicture(uri: string): string {
  // Browsers know the app's own pictures by their paths.
  if (!isWebAddress(uri)) return /^(file:|blob:|\/(?![/\\]))/i.test(uri) ? uri : NONE;
  if (uri.startsWith(`${backendUrl()}/`) || hostedProject(false)) return uri;
  const path = pictureThroughBackend(uri);
  return path ? backendUrl() + path : NONE;
}
