/**
 * What drawing programs make logos and icons of. Behind other names a few bytes can keep a page at work for minutes: blurs,
 * dashes, pictures and pages. Programs note more under names of their own, with a colon.
 */
const PARTS =
  /^((xml|doctype|svg|g|defs|title|desc|metadata|style|path|rect|circle|ellipse|line|polyline|polygon|text|tspan|(linear|radial)Gradient|stop|clipPath|mask|symbol|use)$|--|\[CDATA\[[^:]*$|(?!svg:)\w+:)/i;
const FIELDS =
  /^(xmlns|version|encoding|standalone|baseProfile|id|class|style|type|role|lang|focusable|(aria|data)-[\w-]+|width|height|viewBox|preserveAspectRatio|zoomAndPan|d|r|[xy][12]?|[cdfr][xy]|points|offset|spreadMethod|(gradient|clipPath|mask|maskContent)(Units|Transform)|clip-path|mask|href|(page|border|object|grid|guide|show|spacing|origin|emp|snap)\w+|units|\w+:.+)$/;
const LOOKS =
  /^((color|font|direction|width|height|display|visibility|overflow|opacity|transform|isolation|(mix|solid|color|block|baseline|dominant|alignment|transform|letter|word|line|white|font|shape|image|vector|paint|enable|writing|pointer|stop|-inkscape)-[\w-]+|clip-rule|mask-type|text-(?!shadow)[\w-]+|(fill|stroke)(-(?!dasharray)\w+)?)(:|$)|(stroke-dasharray|filter|mask|marker):none|(https?|dcterms|\d+):)/;

/** With "<" in front those of parts, with "=" behind those of fields, with a colon in it how something looks. */
const WORDS = /(<[/?!]?)?([^\s"'<>=;{}(),/]+)(?=\s*(=)?)/g;

/**
 * Comments, titles and descriptions say whatever somebody likes. With other signs in it, what looks like one could be a part
 * of a drawing's rules.
 */
const SAID = /<!--[^<>@;{}*"'\\]*-->|<(title|desc)( id="[\w-]*")?>[^<>@;{}*"'\\]*<\/\1>/g;

/** What cuts out by another part takes its one shape, and nothing that is made of others. */
const SHAPE_AGAIN = /<use(?=\s[^<>]*\/>\s*<\/clipPath>)/g;

/** Such names can stand for parts that browsers draw, such signs for any letter, and a rule within a rule for many. */
const HIDDEN = /xmlns:(?!svg\b)[\w.-]+\s*=\s*["'][^"']*(\/svg|xhtml)|&#(?!(10|34|39|45|160);)|\{[^{}]*\{/;

/**
 * Parts in each other, rules for all of them, those that look at all others, colours made of others, and what is cut out by
 * what is cut out.
 */
const MOST: Record<string, number> = { '</': 300, '{': 200, '~': 0, href: 300, 'clip-path': 15 };

/** Letters, as if whatever is used again were written anew there. */
const MOST_DRAWN = 300_000;
/** What uses others may be used itself, several times. The cube root of three is the most that each of them can bring. */
const GROWTH = 1.45;

export function isSimpleDrawing(text: string): boolean {
  if (HIDDEN.test(text) || Object.keys(MOST).some((sign) => text.split(sign).length - 1 > (MOST[sign] ?? 0)))
    return false;
  const drawn = text.replace(SAID, '').replace(SHAPE_AGAIN, '<path');
  let letters = text.length;
  for (const [, isPart, word = '', isField] of drawn.matchAll(WORDS)) {
    const isLook = (!isField && !word.includes(':')) || LOOKS.test(word);
    if (isPart ? /^use$/i.test(word) : isField && word === 'mask') letters *= GROWTH;
    if (isPart ? !PARTS.test(word) : !isLook && !(isField && FIELDS.test(word))) return false;
  }
  return letters <= MOST_DRAWN;
}
