const HEX = /^#([0-9a-f]{3}|[0-9a-f]{6})$/i;

/** Null for anything but "#" and three or six hexadecimal digits: a view then simply gets no colour. */
export function convertHexToRgbA(color: string, alpha = 1): string | undefined {
  const digits = HEX.exec(color)?.[1];
  if (!digits) return undefined;
  const wide = digits.length === 3 ? [...digits].map((digit) => digit + digit).join('') : digits;
  const [red, green, blue] = [0, 2, 4].map((at) => Number.parseInt(wide.slice(at, at + 2), 16));
  return `rgba(${red},${green},${blue},${alpha})`;
}

const toHex = (channel: number) => channel.toString(16).padStart(2, '0');

/** Lighter by a positive percentage, darker by a negative one. */
export function getColorShade(color: string, percent: number): string {
  const shade = [1, 3, 5].map((at) => {
    const channel = Math.trunc((Number.parseInt(color.slice(at, at + 2), 16) * (100 + percent)) / 100);
    return toHex(Number.isNaN(channel) ? 255 : Math.max(0, Math.min(255, channel)));
  });
  return `#${shade.join('')}`;
}

/** The colour at the opposite side of the colour wheel. */
export function hexToComplimentary(color: string): string {
  const digits = color.replace('#', '');
  const size = digits.length / 3;
  const rgb = [0, 1, 2].map((group) => {
    const channel = digits.slice(group * size, (group + 1) * size);
    return Number.parseInt(channel.length === 1 ? channel + channel : channel, 16) / 255;
  });
  const [red = 0, green = 0, blue = 0] = rgb;
  const max = Math.max(...rgb);
  const min = Math.min(...rgb);
  const range = max - min;
  if (range === 0) return `#${rgb.map((channel) => toHex(Math.round(channel * 255))).join('')}`;

  const lightness = (max + min) / 2;
  const saturation = range / (lightness > 0.5 ? 2 - max - min : max + min);
  let sixths = (red - green) / range + 4;
  if (max === red) sixths = (green - blue) / range + 6;
  else if (max === green) sixths = (blue - red) / range + 2;
  const opposite = (sixths / 6 + 0.5) % 1;

  const high = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
  const low = 2 * lightness - high;
  const channels = [1 / 3, 0, -1 / 3].map((offset) => {
    const turn = (opposite + offset + 1) % 1;
    if (turn < 1 / 6) return low + (high - low) * 6 * turn;
    if (turn < 1 / 2) return high;
    if (turn < 2 / 3) return low + (high - low) * (2 / 3 - turn) * 6;
    return low;
  });
  return `#${channels.map((channel) => toHex(Math.round(channel * 255))).join('')}`;
}

/** From 0 (black) to 1 (white), as the eye sees it. Takes six digits with or without "#". */
export function luminance(color: string): number {
  const digits = color.startsWith('#') ? color.slice(1) : color;
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map((at) => {
    const channel = Number.parseInt(digits.slice(at, at + 2), 16) / 255;
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
