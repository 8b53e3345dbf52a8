/**
 * What stands between tags or quotes is text, whoever wrote it. One sign after the other: asked for each of a hundred thousand
 * what takes its place, the backend would need ten times as long, and strangers ask for such posts again and again.
 */
export const escapeHtml = (text: string): string =>
  text
    .replace(/&/g, '&#38;')
    .replace(/</g, '&#60;')
    .replace(/>/g, '&#62;')
    .replace(/"/g, '&#34;')
    .replace(/'/g, '&#39;');
