import { backendUrl, hostedProject } from '@/configuration';
import { isWebAddress, pictureThroughBackend } from '../rules/links';

/**
 * Other servers would learn from where somebody looks, and a drawing of a few bytes can stop the page. So the backend
 * fetches their pictures, and its pages take no others. A hosted project has nobody who would do that.
 */
export function shownPicture(uri: string): string {
  const isForeign = isWebAddress(uri) && !uri.startsWith(`${backendUrl()}/`) && !hostedProject(false);
  return isForeign ? backendUrl() + pictureThroughBackend(uri) : uri;
}
