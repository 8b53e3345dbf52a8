import { StyleSheet, Text, type TextProps, View } from 'react-native';
import { inSight } from '../rules/inSight';
import { FeatherIcon, type IconName } from './FeatherIcon';
import { LinearGradient } from './LinearGradient';
import type { PlainCardProps } from './plainCardProps';
import { TouchableButton } from './TouchableButton';

/**
 * For cards, of which hundreds pass by while somebody scrolls. In browsers they are bare elements: they tell nobody
 * their size and hear only a press, and how they look under the mouse is up to the browser.
 */
export { Text as PlainPart, TouchableButton as PlainButton, View as PlainView };

export function PlainText({ children, ...props }: TextProps) {
  return <Text {...props}>{inSight(children, props.numberOfLines)}</Text>;
}

export function PlainCard({ raised, risesUnderMouse: _, style, children }: PlainCardProps) {
  return (
    <View style={style}>
      {raised && <LinearGradient colors={raised} style={styles.ground} />}
      {children}
    </View>
  );
}

interface PlainIconProps {
  name: IconName;
  size: number;
  color: string;
}

export function PlainIcon(props: PlainIconProps) {
  return <FeatherIcon {...props} />;
}

const styles = StyleSheet.create({
  ground: { position: 'absolute', zIndex: -1, width: '100%', height: '100%', borderRadius: 8 },
});
