import { NavigationContext, NavigationRouteContext } from '@react-navigation/native';
import { Fragment, type ReactNode, use, useId, useLayoutEffect, useSyncExternalStore } from 'react';
import { channel } from '@/data/channel';

interface Shown {
  key: string;
  content: ReactNode;
}

let layers: Shown[] = [];
const changes = channel();

function change(next: Shown[]) {
  layers = next;
  changes.tell();
}

/**
 * Draws its children above everything, the layer that came last on top. They are drawn in the host, so they
 * see the client store, which lies around the host, and the navigation, which is handed on here.
 */
export function Layer({ children }: { children: ReactNode }) {
  const key = useId();
  const navigation = use(NavigationContext);
  const route = use(NavigationRouteContext);
  useLayoutEffect(() => {
    const content = (
      <NavigationContext value={navigation}>
        <NavigationRouteContext value={route}>{children}</NavigationRouteContext>
      </NavigationContext>
    );
    const shown = { key, content };
    change(
      layers.some((layer) => layer.key === key) ? layers.map((l) => (l.key === key ? shown : l)) : [...layers, shown],
    );
  }, [key, navigation, route, children]);
  useLayoutEffect(() => () => change(layers.filter((layer) => layer.key !== key)), [key]);
  return null;
}

/** Mounted once, after the screens. */
export function LayerHost() {
  const shown = useSyncExternalStore(changes.on, () => layers);
  return shown.map(({ key, content }) => <Fragment key={key}>{content}</Fragment>);
}
