import FontAwesome5 from '@expo/vector-icons/FontAwesome5';
import { NO_ICON } from '../../rules/routineIcons';

interface RoutineIconProps {
  icon?: string | null;
  color?: string;
  size?: number;
}

/** The icon of a habit. */
export function RoutineIcon({ icon, color, size = 20 }: RoutineIconProps) {
  // "solid" is a wish: names that only another family of the set holds come from there.
  return <FontAwesome5 name={icon || NO_ICON} solid size={size} color={color} aria-hidden />;
}
