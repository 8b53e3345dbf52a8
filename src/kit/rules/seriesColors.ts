import { luminance } from './colors';

// Chosen by search: each stands out 3 : 1 from the cards and grounds of its theme, and any two stay as far apart as
// eight can for people who see red, green or blue weakly. That is why they differ in lightness, not only in hue.
const ON_LIGHT = ['#1b8dc1', '#b5771a', '#682e8c', '#0e681e', '#c82753', '#0b4042', '#671f00', '#697184'] as const;
const ON_DARK = ['#53a5db', '#fdd966', '#a05ce1', '#498d3a', '#ea518e', '#79f4fb', '#fd9a75', '#b6bbc2'] as const;

/** Colours for up to eight series of a chart, in this order. A series keeps its hue in both themes. */
export const seriesColors = (ground: string): readonly string[] => (luminance(ground) > 0.18 ? ON_LIGHT : ON_DARK);
