import { type StyleProp, View, type ViewStyle } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import { FeatherIcon } from './FeatherIcon';
import { useTheme } from './theme';

interface PointIconProps {
  /** A plain glyph in place of the picture. */
  isIcon?: boolean;
  size?: number;
  color?: string;
  style?: StyleProp<ViewStyle>;
}

const GEM = 'M7 3h10l5 6-10 12L2 9z';

interface GemProps extends PointIconProps {
  /** Left, middle and right face, and the light on top. */
  faces: [string, string, string, string];
}

function Gem({ isIcon, size = 25, color, style, faces }: GemProps) {
  const { ink } = useTheme();
  if (isIcon) {
    return (
      <View style={style}>
        <Svg width={size} height={size} viewBox="0 0 24 24">
          <Path
            d={`${GEM}M2 9h20M12 21 8 9l4-6 4 6z`}
            fill="none"
            stroke={color ?? ink}
            strokeWidth={1.6}
            strokeLinejoin="round"
          />
        </Svg>
      </View>
    );
  }
  const [left, middle, right, top] = color ? [color, color, color, color] : faces;
  return (
    <View style={style}>
      <Svg width={size} height={size} viewBox="0 0 24 24">
        <Path d={GEM} fill={middle} />
        <Path d="M2 9h6l4 12z" fill={left} />
        <Path d="M22 9h-6l-4 12z" fill={right} />
        <Path d="M7 3h10l5 6H2z" fill={top} />
        {!color && <Path d="M12 3 8 9h8z" fill="#fff" fillOpacity={0.45} />}
      </Svg>
    </View>
  );
}

/** The points a person earns. */
export const PointsIcon = (props: PointIconProps) => (
  <Gem {...props} faces={['#53A5DB', '#2F8FCB', '#1B6FA3', '#93C7E8']} />
);

/** Earned for a whole day done. */
export const RubyIcon = (props: PointIconProps) => (
  <Gem {...props} faces={['#E0607E', '#CC3F60', '#A12B48', '#F199AC']} />
);

/** An earned badge. Keeps its own colours unless it is a glyph. */
export function BadgeIcon({ isIcon, size = 25, color = 'white', style }: PointIconProps) {
  if (isIcon) {
    return (
      <View style={style}>
        <FeatherIcon name="award" size={size} color={color} />
      </View>
    );
  }
  return (
    <View style={style}>
      <Svg width={size} height={size} viewBox="0 0 24 24">
        <Path d="m7 13-2 9 7-3.6L19 22l-2-9z" fill="#1B8DC1" />
        <Circle cx={12} cy={9} r={8} fill="#FFC04A" />
        <Circle cx={12} cy={9} r={5.4} fill="#FFE0B0" />
        <Path d="m12 5 1.2 2.6 2.8.3-2.1 1.9.6 2.8L12 11.2l-2.5 1.4.6-2.8L8 7.9l2.8-.3z" fill="#E59A1C" />
      </Svg>
    </View>
  );
}
