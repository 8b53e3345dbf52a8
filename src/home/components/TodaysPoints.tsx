import { BounceInUp } from 'react-native-reanimated';
import { useTheme } from '@/kit/components/theme';
import { useGlobal } from '@/store/GlobalContext';
import { useTodaysRuby } from '@/users/components/NorimProfilePic';
import { PointsBadge } from '@/users/components/PointsBadge';

/** Once there are any. */
export function TodaysPoints({ onPress }: { onPress?: () => void }) {
  const { green } = useTheme();
  const points = useGlobal(({ pointsCount, showPointsOnStatsTab }) => (showPointsOnStatsTab ? pointsCount : 0));
  const isRuby = useTodaysRuby(true, `${points}`);
  if (points <= 0) return null;
  return (
    <PointsBadge
      key={points}
      badgeText={`+${points}`}
      showPointsIcon
      badgeColor={green}
      badgeHeight={24}
      isRuby={isRuby}
      animation={BounceInUp}
      onPress={onPress}
    />
  );
}
