import type { ComponentType } from 'react';
import { loadable } from '@/kit/components/loadable';
import type { PlaceName, ScreenProps } from '@/navigation/go';
import type { Place } from '@/navigation/place';
import { places } from '@/navigation/places';

type Screen = ComponentType<ScreenProps> & { preload: () => Promise<unknown> };

function screenOf({ screen }: Pick<Place, 'screen'>): Screen {
  const load = async () => Object.values(await screen())[0] as ComponentType<ScreenProps>;
  return Object.assign(loadable(load), { preload: screen });
}

/** The screen of each place, loaded when first opened. */
export const allScreens = Object.fromEntries(
  Object.entries(places).map(([name, place]) => [name, screenOf(place)]),
) as Record<PlaceName, Screen>;
