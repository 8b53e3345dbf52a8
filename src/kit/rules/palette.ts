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
  off: '#868A98',
  frame: '#D1D7DE',
  /** The morning in the gradients of the immersive look. */
  sun: '#fed09d',
  /** The sun itself. */
  sunDisc: '#FFC04A',
} as const;

/** Ribbon, rim and face of the medals for the first three. */
export const medalColors = [
  ['#2F86C9', '#E0A326', '#FFC94A', '#E0A326'],
  ['#2F86C9', '#9AA3B2', '#CBD2DC', '#9AA3B2'],
  ['#2F86C9', '#B06A3B', '#DE9A66', '#B06A3B'],
] as const;

/** Ribbon, rim, face and star of the badges, the lowest level first. */
export const badgeColors = [
  ['#6E8BB5', '#DE9A66', '#B97746', '#F6D9C0'],
  ['#2F86C9', '#C3CAD6', '#8F99AA', '#EEF1F6'],
  ['#2F86C9', '#FFC94A', '#E0A326', '#FFF0C9'],
  ['#3F6E8F', '#5CC98A', '#2E9A5C', '#DDF5E7'],
  ['#1B6FA3', '#6DB7E6', '#2F86C9', '#E0F0FA'],
  ['#8F2F4A', '#F08AA2', '#CC516D', '#FCE3E9'],
  ['#4B3C8F', '#A99AE8', '#7460C6', '#ECE8FB'],
  ['#1F6E6A', '#63CFC5', '#2A9D94', '#DDF6F3'],
  ['#A3451F', '#F79A66', '#E0672E', '#FDE6DA'],
  ['#181C2E', '#FFD97A', '#3A4160', '#FFD97A'],
] as const;

const STOCK_THEME = ['#53A5DB', '#1B8DC1'];

const SINGLE_COLORS = `#ea8655 #55bbea #b655ea #ea5589 #5558ea #ea556e #5589ea #ea9355 #814a17 #172081 #81171b`;

/** The grounds that people choose from; a plain colour is a gradient of itself twice. */
export const themeGradients: string[][] = [STOCK_THEME, ...SINGLE_COLORS.split(' ').map((color) => [color, color])];
