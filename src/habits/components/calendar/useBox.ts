import type { ViewStyle } from 'react-native';
import { useTheme } from '@/kit/components/theme';

/** Of what belongs to a habit's days. Within a card, which has the same ground, a line holds it together. */
export function useBox(isInCard: boolean): ViewStyle[] {
  const { surface, line, cardShadow } = useTheme();
  return [
    { borderRadius: 12, backgroundColor: surface },
    isInCard ? { borderWidth: 1, borderColor: line } : cardShadow,
  ];
}
