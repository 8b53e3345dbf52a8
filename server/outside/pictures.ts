/*
 * Answers picture and sticker searches in the reply format of outside services. Each handler first
 * refuses unknown paths, so that no others are asked with the server's key. With a service
 * configured, the search counts against the limits and goes through `passOn`; without one, the
 * seed's own pictures answer and no limit is touched.
 */
import type { Person } from '../access/caller';
import type { Backend } from '../Backend';
import { answerJson, type Call } from '../http';
import { customerOf } from '../networks';
import { Refusal } from '../Refusal';
import { searchPictures, stickers } from '../seed/pictures';
import { passOn } from './passOn';
import { searchSeed } from './searchSeed';

function demandSearch({ limits }: Backend, { request }: Call, { uid }: Person): void {
  limits.demand('search', uid);
  limits.demand('searchNearby', customerOf(request));
}

export async function findImages(backend: Backend, call: Call, path: string, caller: Person): Promise<void> {
  const { settings, objects } = backend;
  const { response, query } = call;
  if (path !== '/bing/v7.0/images/search') throw new Refusal(404, 'Unknown address');
  const { url, key } = settings.images;
  if (url) {
    demandSearch(backend, call, caller);
    const headers = { accept: 'application/json', 'ocp-apim-subscription-key': key };
    return passOn(response, { service: url, own: `${settings.url}/outside/images`, path: `${path}?${query}`, headers });
  }
  const found = searchSeed(objects, searchPictures, query.get('q') ?? '').slice(0, countOf(query.get('count')));
  const value = found.map((address) => ({ contentUrl: address, thumbnailUrl: address, hostPageUrl: settings.webUrl }));
  answerJson(response, 200, { value });
}

export async function findGifs(backend: Backend, call: Call, path: string, caller: Person): Promise<void> {
  const { settings, objects } = backend;
  const { response, query } = call;
  if (!/^\/v1\/(stickers|gifs)\/(trending|search)$/.test(path)) throw new Refusal(404, 'Unknown address');
  const { url, key } = settings.gifs;
  if (url) {
    demandSearch(backend, call, caller);
    // Replaces any key that the app sent along. It has to happen before `query` is written into
    // the path below.
    query.set('api_key', key);
    return passOn(response, { service: url, own: `${settings.url}/outside/gifs`, path: `${path}?${query}` });
  }
  // The seed has no further pages: with an offset of 20 the same stickers would come again, so the
  // list is empty. A missing offset counts as 0.
  const isFurther = Number(query.get('offset')) > 0;
  const found = isFurther ? [] : searchSeed(objects, stickers, query.get('q') ?? '');
  const data = found.slice(0, countOf(query.get('limit'))).map((address) => ({
    images: {
      fixed_width_still: { url: address },
      fixed_width_downsampled: { url: address },
      downsized: { url: address },
    },
  }));
  answerJson(response, 200, { data });
}

/**
 * Missing, unreadable and "0" all give 50, "12abc" gives 12. "-5" becomes 0, as `slice(0, -5)`
 * would return all but the last five.
 */
const countOf = (text: string | null) => Math.max(0, Number.parseInt(text ?? '', 10) || 50);
