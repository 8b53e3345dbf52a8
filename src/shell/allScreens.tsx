import type { ComponentType } from 'react';
import { loadable } from '@/kit/components/loadable';
import type { PlaceName, ScreenProps } from '@/navigation/go';
import type { Place } from '@/navigation/place';
import { places } from '@/navigation/places';

const screenOf = ({ screen }: Pick<Place, 'screen'>) =>
  loadable(async () => Object.values(await screen())[0] as ComponentType<ScreenProps>);

/** The screen of each place, loaded when first opened. */
export const allScreens = Object.fromEntries(
  Object.entries(places).map(([name, place]) => [name, screenOf(place)]),
) as Record<PlaceName, ReturnType<typeof screenOf>>;
