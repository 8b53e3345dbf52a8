import { type ComponentType, type LazyExoticComponent, lazy } from 'react';
import type { PlaceName, ScreenProps } from '@/navigation/go';
import type { Place } from '@/navigation/place';
import { places } from '@/navigation/places';

type Screen = LazyExoticComponent<ComponentType<ScreenProps>> & { preload: () => Promise<unknown> };

function screenOf({ screen, title }: Pick<Place, 'screen' | 'title'>): Screen {
  const preload = screen ?? (() => import('./screens/EmptyScreen'));
  const open = async () => {
    if (screen) return { default: Object.values(await screen())[0] as ComponentType<ScreenProps> };
    const { EmptyScreen } = await import('./screens/EmptyScreen');
    return { default: (props: ScreenProps) => <EmptyScreen {...props} title={title} /> };
  };
  return Object.assign(lazy(open), { preload });
}

/** The screen of each place, loaded when first opened. */
export const allScreens = Object.fromEntries(
  Object.entries(places).map(([name, place]) => [name, screenOf(place)]),
) as Record<PlaceName, Screen>;
