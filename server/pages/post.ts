/*
 * Builds what a shared link shows to people without an account. The id leads to a post or to a 404
 * page, then title, words, picture and author are worked out as raw strings. Escaping comes last,
 * where they are put into the meta tags and the body.
 */
import { pictureThroughBackend } from '@/device/rules/links';
import { escapeHtml } from '@/kit/rules/escapeHtml';
import { INCOGNITO } from '@/social/records';
import { shownName } from '@/users/rules/shownName';
import type { Backend } from '../Backend';
import { page } from './page';

const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** What people without an account see of a shared post. */
export function postPage({ documents, settings }: Backend, id: string): { status: number; html: string } {
  // The id becomes part of a path, so one with a slash, as `a/b`, counts as unknown before it can
  // name something deeper.
  const post = /^[\w-]+$/.test(id) ? documents.look(`posts/${id}`) : null;
  if (!post) {
    const body = `<p>It may have been deleted, or the link is incomplete.</p>
      <p class="actions"><a class="button" href="${escapeHtml(settings.webUrl)}/">Go to Norim</a></p>`;
    return { status: 404, html: page({ title: 'This post is gone', body }) };
  }

  const title = text(post.title) || 'A post on Norim';
  // Tags turn into spaces, as words of neighbouring paragraphs would else run together.
  const words = post.isHTML ? text(post.body).replace(/<[^<>]*>/g, ' ') : text(post.body);
  const image = /^https?:\/\//.test(text(post.imageUrl)) ? text(post.imageUrl) : '';
  const picture = image && pictureThroughBackend(image);
  // Of an incognito post the author isn't even looked up, so no name can reach the page.
  const user = post.isIncognito ? null : documents.look(`users/${text(post.userId)}`);
  // On a page of ours, words that nobody has signed would be taken for our own.
  const author = shownName(user?.name, user ?? {}) || INCOGNITO;
  const facts: [string, string][] = [
    ['og:type', 'article'],
    ['og:site_name', 'Norim'],
    ['og:title', title],
    ['og:description', words.replace(/\s+/g, ' ').slice(0, 200)],
    ['og:image', image || `${settings.url}/logo.png`],
  ];
  return {
    status: 200,
    html: page({
      title,
      head: facts.map(([name, value]) => `<meta property="${name}" content="${escapeHtml(value)}">`).join('\n'),
      body: `
        ${picture ? `<img class="picture" src="${escapeHtml(picture)}" alt="">` : ''}
        ${paragraphs(words)}
        <p class="soft">By ${escapeHtml(author)}</p>
        <p class="actions"><a class="button" href="${escapeHtml(`${settings.webUrl}/PostDetails/${id}`)}">Open in Norim</a></p>`,
    }),
  };
}

/**
 * Escapes first, or the tags added for line breaks would be shown as words. Empty words give no
 * paragraph.
 */
const paragraphs = (words: string) =>
  words &&
  `<p>${escapeHtml(words)
    .replace(/\n{2,}/g, '</p><p>')
    .replace(/\n/g, '<br>')}</p>`;
