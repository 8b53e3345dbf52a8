import { escapeHtml } from './escapeHtml';

/** Fits a page to the width of what shows it. */
export const PAGE_HEAD = `<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1.0, minimum-scale=1.0, maximum-scale=1.0, user-scalable=no">`;

const NARROW = 'text-align:center;align-items:center;max-width:80vw;margin:0 auto';
export const FULL_WIDTH = 'width:100%;margin:0;padding:8px;box-sizing:border-box;text-align:center;align-items:center';

interface ReportPage {
  title: string;
  /** HTML: whatever people wrote in it has been escaped. */
  content: string;
  contentStyle?: string;
  /** The product's home page. */
  home: string;
}

/** A page to keep or print. */
export function reportPage({ title, content, contentStyle = NARROW, home }: ReportPage): string {
  return `<!doctype html><html><head>${PAGE_HEAD}<title>${escapeHtml(title)}</title></head>
<body style="print-color-adjust:exact;-webkit-print-color-adjust:exact;background:#eeeeee;font-family:Poppins,sans-serif;${contentStyle}">
<h1 style="font-size:50px;font-weight:bold;font-family:Poppins,sans-serif">${escapeHtml(title)}</h1><hr>
${content}
<footer style="margin:10px;text-align:left;font-family:Poppins,sans-serif"><p>Exported from <a href="${escapeHtml(home)}">Norim App</a></p></footer>
</body></html>`;
}

/** A stored colour goes into a page's style only if it is one and nothing more. */
export const isColor = (text: unknown): text is string =>
  typeof text === 'string' && /^(?:#[\da-f]{3,8}|[a-z]+|rgba?\([\d\s.,%]+\))$/i.test(text);
