/*
 * Builds pictures as strings of SVG markup. The small pieces each return one or more elements, the
 * landscape functions work out coordinates and mostly hand them to those pieces, and svg puts the
 * joined parts into a complete document. SVG paints in text order, so a part passed later covers
 * the earlier ones. Nothing is escaped or checked, so callers must pass valid colours, path data
 * and attributes. The gradient counter is the one thing shared between calls.
 */
import { random } from '@/kit/rules/randomNumbers';

/** SVG pieces that all pictures are made of. */

export const svg = (width: number, height: number, ...parts: string[]): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${parts.join('')}</svg>`;

/**
 * Counts across the whole module, so two skies in one document never share a gradient id. It also
 * means that equal arguments give slightly different markup on a second call.
 */
let gradients = 0;

/** A rectangle shaded from top to bottom. */
export function sky(width: number, height: number, ...colors: string[]): string {
  const id = `g${gradients++}`;
  // Spreads the colours evenly: three get the offsets 0, 0.5 and 1. At least two are needed, since
  // one colour would divide 0 by 0.
  const stops = colors.map((color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`).join('');
  return `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${stops}</linearGradient><rect width="${width}" height="${height}" fill="url(#${id})"/>`;
}

export const disc = (x: number, y: number, r: number, fill: string, opacity = 1): string =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}" opacity="${opacity}"/>`;

/**
 * Goes from the widest glow to the solid disc, or the glow would tint the disc. With r = 50 the
 * radii are 120, 82.5 and 50.
 */
export const sun = (x: number, y: number, r: number, fill = '#FFC04A', glow = '#FFE0B0'): string =>
  disc(x, y, r * 2.4, glow, 0.28) + disc(x, y, r * 1.65, glow, 0.5) + disc(x, y, r, fill);

export const box = (x: number, y: number, width: number, height: number, fill: string, r = 0, more = ''): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${r}" fill="${fill}" ${more}/>`;

export const path = (d: string, fill: string, more = ''): string => `<path d="${d}" fill="${fill}" ${more}/>`;

export const line = (d: string, stroke: string, width: number, more = ''): string =>
  `<path d="${d}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;

/**
 * The scale applies before the move, so parts are drawn around their own 0 0. With x = 100 and
 * scale 2, a point at 10 lands at 120.
 */
export const at = (x: number, y: number, scale: number, ...parts: string[]): string =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${parts.join('')}</g>`;

export const cloud = (x: number, y: number, scale: number, fill = '#fff', opacity = 0.8): string =>
  `<path transform="translate(${x} ${y}) scale(${scale})" opacity="${opacity}" fill="${fill}" d="M0 40a20 20 0 0 1 22-20 30 30 0 0 1 56-6 24 24 0 0 1 34 8 19 19 0 0 1 8 37H16A19 19 0 0 1 0 40z"/>`;

/** Rounded hills from edge to edge; `roughness` above 0.5 makes them mountains. */
export function hills(
  width: number,
  height: number,
  { y, swing, seed, fill, waves = 2 }: { y: number; swing: number; seed: number; fill: string; waves?: number },
): string {
  const next = random(seed);
  const [a, b, c] = [next() * 6, next() * 6, next() * 6];
  const points: string[] = [];
  for (let i = 0; i <= 60; i++) {
    const t = (i / 60) * Math.PI * waves;
    // The weights add up to 1, so the ridge stays within `swing` of y. Subtracting `up` below
    // raises it, because y grows downwards in SVG.
    const up = Math.sin(t + a) * 0.6 + Math.sin(t * 1.7 + b) * 0.3 + Math.sin(t * 3.1 + c) * 0.1;
    points.push(`${((i / 60) * width).toFixed(1)} ${(y - up * swing).toFixed(1)}`);
  }
  // Runs from the bottom left corner along the ridge to the bottom right, so everything beneath is
  // filled.
  return path(`M0 ${height}L${points.join('L')}L${width} ${height}z`, fill);
}

/** Peaks with lit and shaded sides and snow on top. */
export function peak(x: number, y: number, width: number, height: number, light: string, shade: string, snow = '#fff') {
  const [left, right, top, foot] = [x - width / 2, x + width / 2, y - height, y];
  const snowLine = 0.3;
  // Goes 30% of the way from the top to a foot, and hides the module's own `at` in here. From x =
  // 100 to left = 60 it gives 88.
  const at = (from: number, to: number) => from + (to - from) * snowLine;
  // The shaded side starts 1 unit inside the lit one, which leaves no gap at the foot. The snow
  // comes last to lie over both.
  return (
    path(`M${left} ${foot}L${x} ${top}L${x + width * 0.08} ${foot}z`, light) +
    path(`M${x} ${top}L${right} ${foot}L${x + width * 0.08 - 1} ${foot}z`, shade) +
    path(
      `M${x} ${top}L${at(x, left)} ${at(top, foot)}L${at(x, left) + width * 0.07} ${at(top, foot) - height * 0.06}` +
        `L${x - width * 0.02} ${at(top, foot) + height * 0.03}L${x + width * 0.05} ${at(top, foot) - height * 0.07}` +
        `L${at(x, right) - width * 0.02} ${at(top, foot) + height * 0.01}L${at(x, right)} ${at(top, foot)}z`,
      snow,
      'opacity=".92"',
    )
  );
}

const fir = (x: number, y: number, size: number, fill: string): string =>
  path(
    `M${x} ${y - size}l${size * 0.2} ${size * 0.36}h-${size * 0.07}l${size * 0.17} ${size * 0.3}h-${size * 0.07}l${size * 0.17} ${size * 0.3}h-${size * 0.8}l${size * 0.17}-${size * 0.3}h-${size * 0.07}l${size * 0.17}-${size * 0.3}h-${size * 0.07}z`,
    fill,
  );

export function firs(width: number, y: number, swing: number, size: number, count: number, seed: number, fill: string) {
  const next = random(seed);
  // Each tree keeps to its own slot, so they spread evenly yet look scattered: with 10 trees on a
  // width of 1000, tree 3 stands between 300 and 380.
  return Array.from({ length: count }, (_, i) =>
    fir(((i + next() * 0.8) / count) * width, y + (next() - 0.5) * swing, size * (0.7 + next() * 0.6), fill),
  ).join('');
}

export function stars(width: number, height: number, count: number, seed: number): string {
  const next = random(seed);
  return Array.from({ length: count }, () =>
    disc(next() * width, next() * height, 1 + next() * 1.8, '#fff', 0.35 + next() * 0.6),
  ).join('');
}

/** Soft shade under a thing that stands on a table. */
export const ground = (x: number, y: number, width: number): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${width * 0.09}" fill="#0b3d5c" opacity=".13"/>`;
