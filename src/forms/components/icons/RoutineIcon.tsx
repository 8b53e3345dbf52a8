import { type ComponentType, lazy, Suspense } from 'react';
import { type TextProps, View } from 'react-native';
import { NO_ICON } from '../../rules/routineIcons';

/** With its lists of names it is large, and its font comes later than the first page anyway. */
const FontAwesome5 = lazy<ComponentType<FontAwesomeProps>>(() => import('@expo/vector-icons/FontAwesome5'));

interface FontAwesomeProps extends TextProps {
  name: string;
  solid: boolean;
  size: number;
  color?: string;
}

interface RoutineIconProps {
  icon?: string | null;
  color?: string;
  size?: number;
}

/** The icon of a habit. */
export function RoutineIcon({ icon, color, size = 20 }: RoutineIconProps) {
  return (
    <Suspense fallback={<View style={{ width: size, height: size }} />}>
      {/* "solid" is a wish: names that only another family of the set holds come from there. */}
      <FontAwesome5 name={icon || NO_ICON} solid size={size} color={color} aria-hidden />
    </Suspense>
  );
}
