/*
 * Builds a complete HTML document around the title and body that the other pages hand over. The
 * styles are put into the document itself, while the fonts, the logo and the hills are loaded from
 * paths on the same host. The classes in `STYLE` are what those pages build their bodies with, so
 * renaming one means changing them as well.
 */
import { escapeHtml } from '@/kit/rules/escapeHtml';

interface PageParts {
  /**
   * Plain text: `page` escapes it for both places where it stands, so a title escaped beforehand
   * would show its entities.
   */
  title: string;
  /** HTML; texts of others must have been escaped. */
  body: string;
  /** HTML for the head: descriptions, pictures for previews. */
  head?: string;
  /** For reading: the card begins at the top and the hills stay away. */
  isLong?: boolean;
}

/** The frame of all pages that the backend itself shows. */
export function page({ title, body, head = '', isLong = false }: PageParts): string {
  // `body` and `head` go in unchanged. `STYLE` stands further down and is read only when a page is
  // built; a call while this module still loads would throw.
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)} · Norim</title>
<link rel="icon" href="/logo.png">
${head}
<style>${STYLE}</style>
</head>
<body class="${isLong ? 'long' : 'short'}">
<main>
<header><a href="/"><img src="/logo.png" alt="Norim" width="56" height="56"></a><h1>${escapeHtml(title)}</h1></header>
<section>${body}</section>
</main>
</body>
</html>`;
}

/**
 * The name has to match the font file: "600SemiBold" loads /open/Poppins-600SemiBold.ttf. Until it
 * has come, "swap" shows the text in the next font of the list.
 */
const face = (name: string, weight: number) =>
  `@font-face{font-family:Poppins;font-weight:${weight};font-display:swap;src:url(/open/Poppins-${name}.ttf)}`;

/**
 * Has to stand after `face`, which is called as soon as this text is put together. `.short`
 * repeats the gradient of `body` because its own `background` replaces that one entirely, and its
 * padding of 200px at the bottom leaves room for the hills.
 */
const STYLE = `
${face('400Regular', 400)}${face('600SemiBold', 600)}${face('700Bold', 700)}
*{box-sizing:border-box}
html{min-height:100%;background:#f8f8fa}
body{margin:0;min-height:100vh;padding:40px 18px;color:#181c2e;font:400 16px/25px Poppins,system-ui,sans-serif;
  background:linear-gradient(#e6f2fa,#f3f6f9 45%,#fcf1e4 82%)}
.short{display:grid;place-items:center;padding-bottom:200px;
  background:url(/open/page-hills.svg) bottom/max(100%,1280px) 300px no-repeat,linear-gradient(#e6f2fa,#f3f6f9 45%,#fcf1e4 82%)}
main{width:100%;max-width:560px;margin:0 auto}
.long main{max-width:760px}
header{display:flex;align-items:center;gap:16px;margin:0 0 28px}
header img{display:block}
h1{margin:0;font-size:clamp(28px,6vw,40px);line-height:1.2;letter-spacing:-.03em;color:#1b8dc1;overflow-wrap:anywhere}
h2{margin:28px 0 8px;font-size:20px;line-height:28px;letter-spacing:-.01em}
section{padding:32px;border-radius:12px;background:#fff;
  box-shadow:0 2px 6px rgba(24,28,46,.06),0 12px 32px rgba(24,28,46,.10);overflow-wrap:anywhere}
section>:first-child{margin-top:0}section>:last-child{margin-bottom:0}
p,ul{margin:0 0 16px}ul{padding-left:20px}li{margin-bottom:4px}
a{color:#146a91;font-weight:600}
code{padding:2px 6px;border-radius:4px;background:#f5f6f9;font-size:14px}
.soft{color:#5b6072;font-size:14px;line-height:20px}
.picture{display:block;width:100%;max-height:420px;object-fit:cover;border-radius:8px;margin-bottom:20px}
.actions{display:flex;flex-wrap:wrap;gap:12px;margin:28px 0 0}
.button{display:inline-flex;align-items:center;justify-content:center;min-height:48px;padding:10px 28px;border:0;border-radius:24px;
  background:#53a5db;color:#fff;font:700 16px/22px Poppins,system-ui,sans-serif;text-decoration:none;cursor:pointer;
  text-shadow:0 1px 2px rgba(9,47,74,.5);transition:box-shadow 120ms cubic-bezier(.2,0,0,1)}
.button:hover{box-shadow:0 6px 16px rgba(27,141,193,.34)}.button:active{opacity:.9}
.quiet{background:#eef0f4;color:#181c2e;text-shadow:none}.quiet:hover{box-shadow:none;background:#e6e8ee}
:focus-visible{outline:2px solid #146a91;outline-offset:2px}
@media(max-width:480px){section{padding:24px 20px}}`;
