import { join } from 'node:path';
import type { Backend } from '../Backend';
import { resetLinkCookie } from '../cookies';
import { FREE_TIME } from '../functions/bookedTimes';
import { answerHtml, type Call, type Route } from '../http';
import { askerOf } from '../networks';
import { downloadPage } from '../pages/download';
import { freeTimePage } from '../pages/freeTime';
import { learnPage } from '../pages/learn';
import { page } from '../pages/page';
import { postPage } from '../pages/post';
import { privacyPage } from '../pages/privacy';
import { termsPage } from '../pages/terms';
import { shortTurn } from '../store/slices';
import { StaticFiles } from './staticFiles';

const REPOSITORY = join(import.meta.dirname, '../..');

/** The open pages, and for all other addresses the app itself. It takes every GET, so it comes last. */
export function pagesRoute(backend: Backend, builds = join(REPOSITORY, 'dist')): Route {
  const { settings } = backend;
  const web = new StaticFiles(join(builds, 'web'));
  const preview = new StaticFiles(join(builds, 'preview'));
  // Both apps name their files from the root, so the one is built of what was translated for the other. And a page that
  // was open while Norim was updated goes on with the files of its own build.
  const more = ['preview', 'web.old', 'preview.old'].map((name) => new StaticFiles(join(builds, name)));
  const own = new StaticFiles(join(REPOSITORY, 'server/pages/assets'));
  const artwork = new StaticFiles(join(REPOSITORY, 'assets'));
  const fonts = new StaticFiles(join(REPOSITORY, 'node_modules/@expo-google-fonts/poppins'));

  return async (call) => {
    const { method, path, query } = call;
    const isSure = method === 'POST' && path === FREE_TIME;
    if (method !== 'GET' && method !== 'HEAD' && !isSure) return false;
    // A foreign page around ours could make people press what they don't see. The preview frames its whiteboards.
    call.response.setHeader('content-security-policy', `frame-ancestors 'self'; ${pictureRule(settings)}`);
    // One that opened ours could lead this tab to a copy of it while nobody looks.
    call.response.setHeader('cross-origin-opener-policy', 'same-origin-allow-popups');
    switch (path) {
      case '/download.html':
        return sendPage(call, 200, downloadPage(settings, query.get('to') ?? ''));
      case '/PrivacyPolicy.html':
        return sendPage(call, 200, privacyPage(settings));
      case '/EULA.html':
        return sendPage(call, 200, termsPage(settings));
      case '/learn':
        return sendPage(call, 200, learnPage());
      case FREE_TIME:
        return sendPage(call, 200, await freeTimePage(backend, query, isSure));
      case '/getCommunityPostOgShare': {
        // Others may have made it as long as they could, and anybody may ask for it.
        await shortTurn(askerOf(call.request));
        const post = postPage(backend, query.get('curr') ?? '');
        return sendPage(call, post.status, post.html);
      }
      case '/logo.png':
      case '/assets/images/favicon.png':
        return own.send(call, 'logo.png');
    }
    const [, weight] = /^\/open\/Poppins-(\w+)\.ttf$/.exec(path) ?? [];
    if (weight)
      return fonts.send(call, `${weight}/Poppins_${weight}.ttf`, { 'cache-control': 'public, max-age=86400' });
    if (path.startsWith('/open/')) return artwork.send(call, path.slice('/open/'.length));
    if (path === '/forgotPassword' && query.has('oobCode')) {
      // Browsers list no address that has led elsewhere: whoever uses one next could choose a password by the mail's.
      const headers = { location: path, 'set-cookie': resetLinkCookie(query), 'cache-control': 'no-store' };
      call.response.writeHead(302, headers).end();
      return true;
    }
    if (path === '/phone') {
      call.response.writeHead(302, { location: '/phone/' }).end();
      return true;
    }
    if (path.startsWith('/phone/')) return sendApp(call, preview, path.slice('/phone'.length));
    return sendApp(call, web, path, more);
  };
}

/**
 * Anybody names pictures for others to see, and a drawing of a few bytes can stop every page that loads it. Ours have
 * been looked at before they are handed out, and those of other servers come through `outside/foreignPictures.ts`.
 */
const pictureRule = ({ url, webUrl, origins }: Backend['settings']): string =>
  `img-src 'self' data: blob: ${[...new Set([url, webUrl, ...origins])].join(' ')}`;

async function sendApp(call: Call, build: StaticFiles, path: string, more: StaticFiles[] = []): Promise<boolean> {
  if (path !== '/' && (await build.send(call, path))) return true;
  if (/^\/(_expo|assets)\//.test(path)) {
    for (const other of more) if (await other.send(call, path)) return true;
    // Given the page instead, the browser would report nonsense.
    return sendPage(call, 404, 'This file is no longer there. Load the page again.');
  }
  return (await build.send(call, '/index.html')) || sendNotBuilt(call);
}

function sendPage({ response }: Call, status: number, html: string): true {
  answerHtml(response, status, html);
  return true;
}

function sendNotBuilt(call: Call): true {
  call.response.setHeader('refresh', '3');
  const body = `<p>The backend runs, and this app comes as soon as it has been built.</p>
    <p>Is nobody building it? Run <code>npm start</code>, or while developing <code>npm run dev</code>.</p>`;
  return sendPage(call, 200, page({ title: 'Almost there', body }));
}
