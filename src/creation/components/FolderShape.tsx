import { type ReactNode, useState } from 'react';
import { I18nManager, View } from 'react-native';
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import Svg, { Path } from 'react-native-svg';
import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { liftedShadow, type, useTheme } from '@/kit/components/theme';

interface FolderShapeProps {
  title?: string;
  icon?: IconName;
  /** Large: a whole page about one folder. */
  size?: 'small' | 'middle' | 'large';
  /** Makes a button of the card. */
  onPress?: () => void;
  disabled?: boolean;
  children?: ReactNode;
  /** What else can be pressed on the card, at its lower edge. */
  action?: ReactNode;
}

const SLOPE = 40;
const LEAST_ROOM = 22;
const PULSE_MS = 600;
/** The pulse is seen before the next page comes. */
const ACTION_AFTER_MS = 200;

/** A card in the shape of a folder; its title stands in the tab. */
export function FolderShape({
  title = '',
  icon,
  size = 'small',
  onPress,
  disabled,
  children,
  action,
}: FolderShapeProps) {
  const { surface, cardShadow, accent } = useTheme();
  const still = useReducedMotion();
  const scale = useSharedValue(1);
  const pulsing = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));
  const [isPressed, setPressed] = useState(false);
  const [isHovered, setHovered] = useState(false);
  const isLarge = size === 'large';
  const tab = isLarge ? 44 : 34;
  /** A title of several lines runs on below its tab. */
  const [roomForTitle, setRoomForTitle] = useState(LEAST_ROOM);

  const press = () => {
    if (isPressed) return;
    if (!still) {
      const half = { duration: PULSE_MS / 2 };
      scale.set(withSequence(withTiming(1.03, half), withTiming(1, half)));
    }
    setPressed(true);
    setTimeout(() => {
      setPressed(false);
      onPress?.();
    }, ACTION_AFTER_MS);
  };
  return (
    <Animated.View style={[{ width: '100%', paddingTop: tab }, pulsing]}>
      <View
        style={[
          { borderRadius: 18, borderTopLeftRadius: 0, backgroundColor: surface },
          isHovered ? liftedShadow : cardShadow,
        ]}
      >
        {onPress && (
          <TouchableButton
            accessibilityLabel={title}
            onPress={press}
            disabled={disabled}
            activeOpacity={1}
            onHoverIn={() => setHovered(true)}
            onHoverOut={() => setHovered(false)}
            style={{ position: 'absolute', inset: 0, top: -tab, borderRadius: 18 }}
          />
        )}
        <View
          style={{
            position: 'absolute',
            top: -tab,
            left: 0,
            right: 0,
            flexDirection: 'row',
            alignItems: 'flex-start',
            pointerEvents: 'none',
          }}
        >
          <View
            onLayout={({ nativeEvent }) => setRoomForTitle(Math.max(LEAST_ROOM, nativeEvent.layout.height - tab))}
            style={{
              maxWidth: '80%',
              flexDirection: 'row',
              alignItems: 'center',
              gap: 11,
              minHeight: tab + 14,
              paddingTop: 14,
              paddingLeft: isLarge ? 20 : 16,
              paddingRight: 14,
              borderTopLeftRadius: 18,
              backgroundColor: surface,
            }}
          >
            {icon && (
              <View
                style={{
                  width: 32,
                  height: 32,
                  borderRadius: 9,
                  alignItems: 'center',
                  justifyContent: 'center',
                  backgroundColor: accent,
                }}
              >
                <FeatherIcon name={icon} size={18} color="white" />
              </View>
            )}
            <NorimText
              text={title}
              props={{ numberOfLines: isLarge ? undefined : 1, role: onPress ? undefined : 'heading' }}
              style={[type(size === 'small' ? 'strong' : 'title'), { flexShrink: 1 }]}
            />
          </View>
          <View style={{ marginStart: -1, transform: [{ scaleX: I18nManager.isRTL ? -1 : 1 }] }}>
            <Svg width={SLOPE} height={tab + 1} viewBox="0 0 40 35" preserveAspectRatio="none">
              <Path d="M0 0h2c11 0 14 6 17 14 5 13 8 20 20 20h1v1H0z" fill={surface} />
            </Svg>
          </View>
        </View>
        <View style={{ paddingTop: roomForTitle, pointerEvents: onPress ? 'none' : 'auto' }}>{children}</View>
        {action}
      </View>
    </Animated.View>
  );
}
