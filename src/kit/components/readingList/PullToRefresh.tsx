import { RefreshControl, type RefreshControlProps } from 'react-native';
import { useTheme } from '../theme';

/** The phone's own. Lists draw themselves into it. */
export function PullToRefresh(props: RefreshControlProps) {
  const { accent, surface } = useTheme();
  return <RefreshControl {...props} tintColor={accent} colors={[accent]} progressBackgroundColor={surface} />;
}
