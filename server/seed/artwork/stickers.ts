/*
 * Draws a set of stickers as SVG strings, kept in a table under the names by which they are looked
 * up. Small helpers return markup for faces, clouds, stars and balloons, and sticker joins such
 * parts on a canvas of 300 by 300 and gives the whole a white edge with a shadow. The order of the
 * parts matters, as later ones lie on top. The whole table is built once, when the module loads.
 */
import { box, disc, line, path, svg } from './shapes';

/** Drawn on nothing, with a white edge like real ones. */
function sticker(...parts: string[]): string {
  // Parts are joined before they are wrapped, so one part may open a group that a later one
  // closes, as the rocket does to tilt all its pieces at once.
  const drawing = parts.join('');
  // The filter widens the outline of the drawing by 9, fills that shape with white, adds a shadow
  // and puts the drawing back on top. It sits on the group and not on each part, so the edge
  // follows the outer outline and doesn't show between pieces. The larger filter area leaves room
  // for edge and shadow, which would otherwise be cut off.
  return svg(
    300,
    300,
    `<filter id="edge" x="-20%" y="-20%" width="140%" height="140%">
      <feMorphology in="SourceAlpha" operator="dilate" radius="9" result="wide"/><feFlood flood-color="#fff"/>
      <feComposite in2="wide" operator="in" result="white"/>
      <feDropShadow in="white" dx="0" dy="3" stdDeviation="3" flood-color="#0b3d5c" flood-opacity=".25" result="shade"/>
      <feMerge><feMergeNode in="shade"/><feMergeNode in="SourceGraphic"/></feMerge></filter>`,
    `<g filter="url(#edge)">${drawing}</g>`,
  );
}

/**
 * x and y mark the point between the eyes, and the mouth starts 16 below it. Cheeks take their own
 * y, which the drawings set 18 to 20 lower than that of the face.
 */
const face = (x: number, y: number, color = '#7A4A1D') =>
  disc(x - 24, y, 7, color) + disc(x + 24, y, 7, color) + line(`M${x - 16} ${y + 16}q16 16 32 0`, color, 6);

const cheeks = (x: number, y: number) => disc(x - 42, y, 10, '#F08A6B', 0.55) + disc(x + 42, y, 10, '#F08A6B', 0.55);

/**
 * Ten turns of 36 degrees make the full circle. A ray ends at y = 72 and the sun's disc begins at
 * 150 - 66 = 84, so a gap of 12 stays between them.
 */
const rays = Array.from(
  { length: 10 },
  (_, i) => `<rect x="141" y="32" width="18" height="40" rx="9" fill="#FFC04A" transform="rotate(${i * 36} 150 150)"/>`,
).join('');

/**
 * The flat base lies at 200 + y. The cloud sticker passes -20, which lifts it to 180 and leaves
 * room for the drops that start at 196.
 */
const cloudShape = (fill: string, y = 0) =>
  path(`M70 ${200 + y}a42 42 0 0 1 8-82 62 62 0 0 1 116-14 50 50 0 0 1 34 96z`, fill);

const starShape = (r: number, fill: string) => {
  const points = Array.from({ length: 10 }, (_, i) => {
    // Steps of 36 degrees from straight up, with tips at r and notches at half of it. For r = 100
    // the first point is 150 56 and the second 179.4 115.5.
    const [angle, far] = [(i * Math.PI) / 5 - Math.PI / 2, i % 2 ? r * 0.5 : r];
    return `${(150 + Math.cos(angle) * far).toFixed(1)} ${(156 + Math.sin(angle) * far).toFixed(1)}`;
  });
  // The outline in the same colour rounds the corners and makes the star 10 larger on every side,
  // so r isn't its full size.
  return path(`M${points.join('L')}z`, fill, `stroke="${fill}" stroke-width="20" stroke-linejoin="round"`);
};

/**
 * The string ends at 150 268 whatever x and y are, so several balloons meet in one hand. It is
 * drawn first, and its upper end hides behind the balloon.
 */
const balloon = (x: number, y: number, fill: string) =>
  line(`M${x} ${y + 50}Q${x} ${y + 100} 150 268`, '#8FA3B5', 4) +
  `<ellipse cx="${x}" cy="${y}" rx="42" ry="52" fill="${fill}"/><ellipse cx="${x - 14}" cy="${y - 20}" rx="9" ry="14" fill="#fff" opacity=".55"/>` +
  path(`M${x - 8} ${y + 60}l8-12 8 12z`, fill);

/**
 * The rainbow's arcs share the centre x = 150: the outer one starts at 50 with radius 100, the
 * fifth at 118 with radius 32. They lie 17 apart but are 18 wide, so no gaps show, and the clouds
 * come afterwards to cover their feet. Of the three balloons the middle one comes last and hangs
 * in front.
 */
export const stickerDrawings: Record<string, string> = {
  giph_sun: sticker(rays, disc(150, 150, 66, '#FFC04A'), face(150, 142), cheeks(150, 162)),
  giph_cloud: sticker(
    cloudShape('#A9D2ED', -20),
    face(148, 138, '#35607F'),
    ...[100, 150, 200].map((x) => path(`M${x} 196q18 28 0 40q-18-12 0-40z`, '#53A5DB')),
  ),
  giph_star: sticker(starShape(100, '#FFC04A'), face(150, 150), cheeks(150, 168)),
  giph_heart: sticker(
    path('M150 254C20 172 40 66 104 66q34 0 46 32 12-32 46-32c64 0 84 106-46 188z', '#E2647F'),
    line('M76 122q4-28 28-30', '#fff', 12, 'opacity=".6"'),
  ),
  giph_check: sticker(disc(150, 150, 100, '#33B864'), line('M102 154l34 34 66-76', '#fff', 26)),
  giph_coffee: sticker(
    line('M196 146q56-6 48 36t-60 32', '#53A5DB', 18),
    path('M70 122h140v80q0 48-48 48h-44q-48 0-48-48z', '#53A5DB'),
    line('M112 100c-14-20 14-30 0-52M164 100c-14-20 14-30 0-52', '#A7B7C4', 10),
    face(140, 172, '#fff'),
  ),
  giph_rocket: sticker(
    '<g transform="rotate(38 150 150)">',
    path('M126 216h48q0 44-24 66-24-22-24-66z', '#FFC04A'),
    path('M112 150q-40 22-34 72l40-16zM188 150q40 22 34 72l-40-16z', '#E2647F'),
    path('M150 20q66 60 42 196h-84q-24-136 42-196z', '#EEF3F7'),
    path('M150 20q24 22 34 56h-68q10-34 34-56z', '#E2647F'),
    disc(150, 118, 22, '#35607F'),
    disc(150, 118, 14, '#A9D2ED'),
    '</g>',
  ),
  giph_flower: sticker(
    ...Array.from(
      { length: 6 },
      (_, i) => `<ellipse cx="150" cy="86" rx="36" ry="48" fill="#F29CB5" transform="rotate(${i * 60} 150 150)"/>`,
    ),
    disc(150, 150, 50, '#FFC04A'),
    face(150, 144),
  ),
  giph_trophy: sticker(
    line('M92 82q-46-4-40 36t56 40M208 82q46-4 40 36t-56 40', '#E0A02D', 16),
    path('M86 56h128q4 122-64 134-68-12-64-134z', '#FFC04A'),
    box(138, 180, 24, 40, '#E0A02D'),
    box(100, 216, 100, 30, '#8A5A3C', 8),
    line('M112 76q0 50 18 74', '#FFE3A3', 12),
  ),
  giph_balloons: sticker(balloon(90, 116, '#53A5DB'), balloon(210, 116, '#33B864'), balloon(150, 86, '#E2647F')),
  giph_lightning: sticker(
    path(
      'M170 24L70 168h66l-20 108 114-152h-70z',
      '#FFC04A',
      'stroke="#FFC04A" stroke-width="12" stroke-linejoin="round"',
    ),
  ),
  giph_rainbow: sticker(
    ...['#E2647F', '#F6A04A', '#FFD058', '#33B864', '#53A5DB'].map((color, i) =>
      line(`M${50 + i * 17} 206a${100 - i * 17} ${100 - i * 17} 0 0 1 ${200 - i * 34} 0`, color, 18),
    ),
    ...[84, 216].map(
      (x) => disc(x - 24, 212, 24, '#DCEDF8') + disc(x + 24, 212, 24, '#DCEDF8') + disc(x, 200, 30, '#DCEDF8'),
    ),
  ),
  giph_moon: sticker(
    path('M190 246a104 104 0 1 1 0-192 84 84 0 1 0 0 192z', '#F2DFA4'),
    line('M56 138q8 8 16 0M84 138q7 8 14 0M68 164q9 7 18 0', '#7A6A3A', 6),
    disc(220, 110, 8, '#FFC04A'),
    disc(248, 156, 6, '#FFC04A'),
  ),
  giph_lamp: sticker(
    path('M150 36a76 76 0 0 1 44 138q-12 10-12 30h-64q0-20-12-30a76 76 0 0 1 44-138z', '#FFD058'),
    line('M128 138l12 14 10-14 10 14 12-14M140 152v46M160 152v46', '#C9862B', 6),
    box(118, 208, 64, 16, '#A7B7C4', 8),
    box(124, 230, 52, 16, '#8FA3B5', 8),
  ),
};
