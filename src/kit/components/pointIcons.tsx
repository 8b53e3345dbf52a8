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

interface MedalProps {
  /** Of ribbon, rim, face and star. */
  colors: readonly [string, string, string, string];
  height?: number;
}

/** For a level that was reached, or a place on the day's list. */
export const Medal = ({ colors: [ribbon, rim, face, star], height = 50 }: MedalProps) => (
  <Svg width={height * 0.8} height={height} viewBox="0 0 40 50" aria-hidden>
    <Path d="m11 26-5 21 8-3 6 5V30zM29 26l5 21-8-3-6 5V30z" fill={ribbon} />
    <Circle cx={20} cy={18} r={17} fill={rim} />
    <Circle cx={20} cy={18} r={11.5} fill={face} />
    <Path
      d="m20 10.500 2.300 4.700 5.100.7-3.700 3.600.9 5.100-4.600-2.400-4.600 2.400.9-5.100-3.700-3.600 5.100-.7z"
      fill={star}
    />
  </Svg>
);
