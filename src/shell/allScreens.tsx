import type { ComponentType } from 'react';
import { loadable } from '@/kit/components/loadable';
import type { PlaceName, ScreenProps } from '@/navigation/go';
import type { Place } from '@/navigation/place';
import { places } from '@/navigation/places';

type Screen = ComponentType<ScreenProps> & { preload: () => Promise<unknown> };

function screenOf({ screen, title }: Pick<Place, 'screen' | 'title'>): Screen {
  const preload = screen ?? (() => import('./screens/EmptyScreen'));
  const load = async () => {
    if (screen) return Object.values(await screen())[0] as ComponentType<ScreenProps>;
    const { EmptyScreen } = await import('./screens/EmptyScreen');
    return (props: ScreenProps) => <EmptyScreen {...props} title={title} />;
  };
  return Object.assign(loadable(load), { preload });
}

/** The screen of each place, loaded when first opened. */
export const allScreens = Object.fromEntries(
  Object.entries(places).map(([name, place]) => [name, screenOf(place)]),
) as Record<PlaceName, Screen>;
