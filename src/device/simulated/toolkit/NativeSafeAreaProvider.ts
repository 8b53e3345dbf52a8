import { createElement, type ReactNode, useEffect, useEffectEvent } from 'react';
import { View, type ViewStyle } from 'react-native';
import { listen } from '../../browser/listen';
import { edgesOf } from '../edges';

interface Props {
  children: ReactNode;
  style: ViewStyle;
  onInsetsChange: (event: { nativeEvent: object }) => void;
}

/** In place of the package's own, which asks the browser. */
export function NativeSafeAreaProvider({ children, style, onInsetsChange }: Props) {
  const tell = useEffectEvent(() => {
    const frame = { x: 0, y: 0, width: innerWidth, height: innerHeight };
    onInsetsChange({ nativeEvent: { insets: edgesOf(location.search), frame } });
  });
  useEffect(() => {
    tell();
    return listen(window, ['resize'], () => tell());
  }, []);
  return createElement(View, { style }, children);
}
