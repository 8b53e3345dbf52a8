import { escapeHtml } from '@/kit/rules/escapeHtml';

/** What a mail says; all of it is plain text, which `mailPage` escapes. */
export interface MailContent {
  title: string;
  lines: string[];
  /** Somebody's own words, of any length. They are set apart, or they could go on in the product's name. */
  letter?: { from: string; text: string };
  /** Shown large, to be copied. */
  code?: string;
  button?: { text: string; link: string };
  /** Why this mail came. */
  reason: string;
}

const linesOf = (text: string): string[] => text.split(/\r\n|[\n\v\f\r\u0085\u2028\u2029]/);

/** For programs that show no pages, and for those that hold a page alone for advertising. */
export const mailText = ({ title, lines, letter, code, button, reason }: MailContent): string =>
  [
    title,
    ...lines,
    letter && [`${letter.from} writes:`, ...linesOf(letter.text)].join('\n> '),
    code,
    button && `${button.text}: ${button.link}`,
    'Warmest regards\nThe Norim team',
    reason,
  ]
    .filter(Boolean)
    .join('\n\n');

const FONT = 'font-family:Poppins,Helvetica,Arial,sans-serif';

/** Tables and inline styles, because mail programs read no others. The logo travels as the attachment "logo". */
export function mailPage({ title, lines, letter, code, button, reason }: MailContent, webUrl: string): string {
  const row = (style: string, content: string) => `<tr><td style="${FONT};${style}">${content}</td></tr>`;
  const rows = [
    row('font-size:24px;line-height:32px;font-weight:700;letter-spacing:-.4px;color:#181C2E', escapeHtml(title)),
    ...lines.map((line) =>
      row('padding-top:12px;font-size:16px;line-height:25px;color:#5B6072', escapeHtml(line).replaceAll('\n', '<br>')),
    ),
    letter &&
      row(
        'padding-top:24px;font-size:16px;line-height:25px;color:#5B6072',
        `${escapeHtml(letter.from)} writes:<blockquote style="margin:8px 0 0;border-left:4px solid #D5D8E0;padding:4px 0 4px 16px">${linesOf(letter.text).map(escapeHtml).join('<br>')}</blockquote>`,
      ),
    code &&
      row(
        'padding-top:24px',
        `<div style="background:#EAF4FB;border-radius:12px;padding:18px 0 18px 10px;text-align:center;${code.length > 6 ? 'font-size:24px;letter-spacing:3px' : 'font-size:34px;letter-spacing:10px'};line-height:42px;font-weight:700;color:#146A91">${escapeHtml(code)}</div>`,
      ),
    button &&
      row(
        'padding-top:24px',
        `<a href="${escapeHtml(button.link)}" style="display:inline-block;background:#146A91;border-radius:24px;padding:12px 28px;font-size:16px;line-height:24px;font-weight:700;color:#FFFFFF;text-decoration:none">${escapeHtml(button.text)}</a>`,
      ),
    row('padding-top:28px;font-size:14px;line-height:20px;color:#5B6072', 'Warmest regards<br>The Norim team'),
  ];
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light">
<title>${escapeHtml(title)}</title>
</head>
<body style="margin:0;background:#F2F1F5">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0" style="background:#F2F1F5"><tr><td align="center" style="padding:40px 16px">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0" style="max-width:520px">
<tr><td style="padding:0 8px 20px"><img src="cid:logo" width="40" height="40" alt="" style="vertical-align:middle;border:0"><span style="${FONT};padding-left:12px;vertical-align:middle;font-size:22px;font-weight:700;letter-spacing:.5px;color:#1B8DC1">NORIM</span></td></tr>
<tr><td style="background:#FFFFFF;border-radius:20px;padding:36px 32px">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0">
${rows.filter(Boolean).join('\n')}
</table>
</td></tr>
<tr><td style="${FONT};padding:20px 8px 0;font-size:12px;line-height:18px;color:#5B6072">${escapeHtml(reason)}<br><a href="${escapeHtml(webUrl)}" style="color:#146A91">Open Norim</a></td></tr>
</table>
</td></tr></table>
</body>
</html>`;
}
