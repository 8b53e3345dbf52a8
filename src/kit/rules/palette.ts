/** Colours that are the same in every theme. */
export const palette = {
  green: '#33b864',
  yellow: '#FFB800',
  red: '#f53c2f',
  blue: '#20A5FD',
  purple: '#7A0CE2',
  orange: '#EB5A3C',
  pink: '#FF5FA8',
  danger: '#CC516D',
  warning: '#F6B63A',
  /** Of what is under way. */
  amber: '#E5A433',
  /** Words on bright grounds. */
  darkInk: '#181C2E',
  /** White words over pictures and gradients that may stand back. */
  whiteSoft: '#eeeeee',
  /** Behind what lies over pictures. */
  shade: '#222222',
  /** Filled controls that can't be used now. */
  disabled: '#757575',
  /** The track of a switch. */
  off: '#9A9DA3',
  frame: '#D1D7DE',
  /** The morning in the gradients of the immersive look. */
  sun: '#fed09d',
} as const;

const STOCK_THEME = ['#53A5DB', '#1B8DC1'];

const SINGLE_COLORS = `#ea8655 #55bbea #b655ea #ea5589 #5558ea #ea556e #5589ea #ea9355 #814a17 #172081 #81171b`;

/** The grounds that people choose from; a plain colour is a gradient of itself twice. */
export const themeGradients: string[][] = [STOCK_THEME, ...SINGLE_COLORS.split(' ').map((color) => [color, color])];
