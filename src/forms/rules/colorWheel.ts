import { channelsOf, hexOf } from '@/kit/rules/colors';

/** Hues run clockwise from the right, saturation from white in the middle to full at the rim. */
export interface WheelPlace {
  /** From the middle, in radii. */
  x: number;
  y: number;
}

/** "#" and six small digits, of the nearest place on the wheel. */
export function colorAt({ x, y }: WheelPlace): string {
  return hueColor((Math.atan2(y, x) * 180) / Math.PI, Math.min(1, Math.hypot(x, y)));
}

/** Where a colour lies. Dark ones lie with their brightest relative. */
export function placeOf(color: string): WheelPlace {
  const [red = 0, green = 0, blue = 0] = channelsOf(color).map((channel) => channel || 0);
  const max = Math.max(red, green, blue);
  const range = max - Math.min(red, green, blue);
  if (range === 0) return { x: 0, y: 0 };
  let sixths = (red - green) / range + 4;
  if (max === red) sixths = (green - blue) / range;
  else if (max === green) sixths = (blue - red) / range + 2;
  const angle = (sixths * Math.PI) / 3;
  const saturation = range / max;
  return { x: Math.cos(angle) * saturation, y: Math.sin(angle) * saturation };
}

export function hueColor(degrees: number, saturation = 1): string {
  const channel = (offset: number) => {
    const sixths = (offset + degrees / 60 + 12) % 6;
    return 255 * (1 - saturation * Math.max(0, Math.min(sixths, 4 - sixths, 1)));
  };
  return hexOf([channel(5), channel(3), channel(1)]);
}
