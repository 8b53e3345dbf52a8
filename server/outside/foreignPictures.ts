import type { IncomingMessage } from 'node:http';
import { setTimeout as after } from 'node:timers/promises';
import type { Backend } from '../Backend';
import { type Call, isAllowedOrigin } from '../http';
import { tooMany } from '../limits';
import { askerOf, customerOf } from '../networks';
import { Refusal } from '../Refusal';
import { Share } from '../Share';
import { Recent } from '../store/Recent';
import { typeOfPhoto } from '../store/showable';
import { untilRead } from '../systemRoom';
import { askPublic, webAddress } from './publicFetch';

const MOST_BYTES = 10 * 1024 * 1024;
const MOST_LETTERS_OF_ADDRESS = 4000;
/** Most pictures are smaller. Of the others each further one counts. */
const PART = 500_000;
/** For one network. A page may name many pictures of a server that never answers, and colleagues look at others. */
const MOST_ASKED = 100;

const KEPT_MS = 5 * 60_000;
const MOST_KEPT_BYTES = 64 * 1024 * 1024;
/** Also of what can't be shown: its address is kept. */
const LEAST_KEPT_BYTES = 10_000;

/**
 * A browser has six connections to a host, and all that the app asks for would wait behind six slow pictures. So these
 * are sent to their own address again and again, not all at the same time, and what is more urgent comes in between.
 * Browsers follow some 20 times, which takes longer than another server is waited for.
 */
const patienceMs = (): number => 200 + 1000 * Math.random();

interface Photo {
  type: string;
  bytes: Buffer;
}

/** Null: there is none that pages can show. Undefined: nobody knows yet. */
type Found = Photo | null | undefined;

/**
 * Milliseconds. What others have asked for is waited for no longer: whoever has slow servers asked without end waits for all pictures,
 * and nobody else with them.
 */
const USUAL = 2000;

interface Asked {
  address: string;
  /** Whose part it takes. */
  network: string;
  since: number;
  found: Promise<Found>;
}

const mayWaitFor = (asked: Asked, network: string): boolean =>
  asked.network === network || performance.now() - asked.since < USUAL;

/** It may have been the network's own fault, which has had too much asked for: others would miss the picture as well. */
const unansweredFor = (network: string, address: string) => `${network} ${address}`;

/**
 * Shows pictures of other servers, which anybody names for others to see. Their servers learn nothing of who looks, and
 * what could stop a page doesn't reach it.
 */
export function foreignPictures({ settings, limits, now }: Pick<Backend, 'settings' | 'limits' | 'now'>) {
  const own = [settings.url, settings.webUrl, ...settings.origins];
  const coming = new Set<Asked>();
  const kept = new Recent<{ photo: Photo | null; endsAt: number }>(
    MOST_KEPT_BYTES,
    ({ photo }) => LEAST_KEPT_BYTES + (photo?.bytes.length ?? 0),
  );

  return async ({ request, response, method, query }: Call): Promise<void> => {
    if (method !== 'GET') throw new Refusal(405, 'Pictures are only shown');
    if (isForOtherSite(request)) throw new Refusal(403, 'Pictures are shown on pages of Norim alone');
    const { href, origin } = webAddress(query.get('url') ?? '');
    if (own.includes(origin)) return void response.writeHead(302, { location: href }).end();
    if (href.length > MOST_LETTERS_OF_ADDRESS) throw new Refusal(414, 'The address is too long');

    const patience = after(patienceMs(), undefined);
    const photo = await Promise.race([find(href, customerOf(request)), patience]);
    if (photo === null) throw new Refusal(404, 'There is no photo that a page can show');
    if (photo) {
      await untilRead(request, photo.bytes.length, `files ${askerOf(request)}`);
      const headers = { 'content-type': photo.type, 'content-length': photo.bytes.length, vary: 'Origin' };
      const forPages = { 'cache-control': 'public, max-age=86400', 'x-content-type-options': 'nosniff' };
      return void response.writeHead(200, { ...headers, ...forPages }).end(photo.bytes);
    }
    await patience;
    response.writeHead(302, { location: request.url }).end();
  };

  /** Its visitors would have their pictures from here. */
  function isForOtherSite({ headers }: IncomingMessage): boolean {
    if (headers['sec-fetch-site'] !== 'cross-site') return false;
    const [origin] = /^https?:\/\/[^/?#]+/.exec(headers.referer ?? '') ?? [];
    return !origin || !isAllowedOrigin(origin, settings, headers.host);
  }

  async function find(address: string, network: string): Promise<Found> {
    const known = knownOf(address) ?? knownOf(unansweredFor(network, address));
    if (known) return known.photo;
    const shared = [...coming].find((each) => each.address === address && mayWaitFor(each, network));
    const asked = shared ?? ask(address, network);
    const photo = await asked?.found;
    // Others who wait for it ask once more, for themselves.
    if (photo !== undefined || asked?.network !== network) return photo;
    if (knownOf(unansweredFor(network, address))) return null;
    throw tooMany();
  }

  function knownOf(name: string): { photo: Photo | null } | undefined {
    const known = kept.get(name);
    return known && known.endsAt > now() ? known : undefined;
  }

  function ask(address: string, network: string): Asked | undefined {
    if ([...coming].filter((each) => each.network === network).length >= MOST_ASKED) return undefined;
    limits.demand('foreignPicture', network);
    const keep = (name: string, photo: Photo | null) => kept.set(name, { photo, endsAt: now() + KEPT_MS });
    const found = askPublic(address, { accept: 'image/avif,image/webp,image/*', asker: network }, (reply) =>
      readPhoto(reply, network),
    )
      .then((photo) => {
        if (photo !== undefined) keep(address, photo);
        return photo;
      })
      .catch(() => {
        keep(unansweredFor(network, address), null);
        return undefined;
      })
      .finally(() => coming.delete(asked));
    const asked = { address, network, since: performance.now(), found };
    coming.add(asked);
    return asked;
  }

  /** Undefined when the network has used up its part. */
  async function readPhoto(reply: IncomingMessage, network: string): Promise<Found> {
    const share = new Share(network, () => reply.destroy());
    const chunks: Buffer[] = [];
    let size = 0;
    let counted = PART;
    try {
      if (reply.statusCode !== 200) return null;
      for await (const chunk of reply) {
        chunks.push(chunk);
        size += chunk.length;
        if (size > MOST_BYTES) return null;
        for (; counted < size; counted += PART) if (!limits.take('partOfLargePicture', network)) return undefined;
        if (!share.hold(size)) return undefined;
      }
      const bytes = Buffer.concat(chunks);
      const type = await typeOfPhoto(bytes, network);
      return type ? { type, bytes } : null;
    } finally {
      reply.destroy();
      share.hold(0);
    }
  }
}
