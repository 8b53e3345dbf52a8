/*
 * Gathers the seed's SVG drawings by name: landscapes are drawn at each call, wide as backgrounds
 * and six of them again tall as wallpapers, while the other pictures are taken as their modules
 * hold them.
 */
import { landscapes } from './landscapes';
import { portraits } from './portraits';
import { scenes } from './scenes';
import { stickerDrawings } from './stickers';

const { dawn, forest, dusk, night, noon, dunes } = landscapes;

/** All pictures of the seed by the names under which they are stored. */
export function drawings(): Record<string, string> {
  // Of equal names the later one would win.
  return {
    ...Object.fromEntries(Object.entries(landscapes).map(([name, draw]) => [`background_${name}`, draw(1600, 1000)])),
    ...Object.fromEntries(
      Object.entries({ dawn, noon, forest, dusk, dunes, night }).map(([name, draw]) => [
        `wallpaper_${name}`,
        draw(1080, 1920),
      ]),
    ),
    ...scenes,
    ...stickerDrawings,
    ...portraits,
  };
}
