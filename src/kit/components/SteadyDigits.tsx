import { StyleSheet, type TextStyle, View } from 'react-native';
import { leftToRight } from './leftToRight';
import { NorimText } from './NorimText';

interface SteadyDigitsProps {
  /** Such as "18:42" or "7". */
  text: string;
  /** Keeps room for so many digits in each group, such as two for a streak that will grow from 9 to 10. */
  digits?: number;
  style?: TextStyle;
  /** Reads better than the digits, such as "18 minutes left". */
  accessibilityLabel?: string;
}

/** In Poppins; most other families have digits of equal width. */
const WIDEST = '4';

/** A running number that doesn't tremble: its groups of digits stand in boxes that keep their width, in every font. */
export function SteadyDigits({ text, digits = 1, style, accessibilityLabel = text }: SteadyDigitsProps) {
  const parts = (text.match(/\d+|\D+/g) ?? []).map((part, place) => ({ part, place }));
  const last = parts.findLast(({ part }) => /\d/.test(part))?.place;
  return (
    <View
      accessible
      accessibilityLabel={accessibilityLabel}
      // Browsers read the label only of what has a role.
      role={typeof document === 'undefined' ? undefined : 'img'}
      {...leftToRight({ flexDirection: 'row' })}
    >
      {parts.map(({ part, place }) =>
        /\d/.test(part) ? (
          <View key={place} aria-hidden>
            <NorimText text={WIDEST.repeat(Math.max(digits, part.length))} style={[style, { opacity: 0 }]} />
            {/* Both sides lean on the sign between them. */}
            <NorimText text={part} style={[style, styles.group, { textAlign: place === last ? 'left' : 'right' }]} />
          </View>
        ) : (
          <NorimText key={place} text={part} props={{ 'aria-hidden': true }} style={style} />
        ),
      )}
    </View>
  );
}

const styles = StyleSheet.create({ group: { ...StyleSheet.absoluteFill } });
