import Svg, { Path } from 'react-native-svg';
import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';

/** Those that the icon font lacks, drawn on 24 × 24. */
const SHAPES = {
  feedback: 'M20 2H4c-1.1 0-2 .9-2 2v18l4-4h14c1.1 0 2-.9 2-2V4c0-1.1-.9-2-2-2zm-7 12h-2v-2h2v2zm0-4h-2V6h2v4z',
  robot:
    'M17.5 15.5a2 2 0 1 1-4 0 2 2 0 0 1 4 0M8.5 13.5a2 2 0 1 0 0 4 2 2 0 0 0 0-4M23 15v3a1 1 0 0 1-1 1h-1v1a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-1H2a1 1 0 0 1-1-1v-3a1 1 0 0 1 1-1h1a7 7 0 0 1 7-7h1V5.73a2 2 0 1 1 2 0V7h1a7 7 0 0 1 7 7h1a1 1 0 0 1 1 1m-2 1h-2v-2a5 5 0 0 0-5-5h-4a5 5 0 0 0-5 5v2H3v1h2v3h14v-3h2z',
  colors: 'M17.66 7.93L12 2.27 6.34 7.93a8 8 0 1 0 11.32 0zM12 19.59a6 6 0 0 1-4.24-10.25L12 5.1z',
  fullClock: 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20m4.2 14.2L11 13V7h1.5v5.2l4.5 2.7z',
  celebration:
    'M2 22l14-5-9-9zM14.53 12.53l5.59-5.59a1.25 1.25 0 0 1 1.77 0l.59.59 1.06-1.06-.59-.59a2.76 2.76 0 0 0-3.89 0l-5.59 5.59zM10.06 6.88l-.59.59 1.06 1.06.59-.59a2.76 2.76 0 0 0 0-3.89l-.59-.59-1.06 1.07.59.59c.48.48.48 1.28 0 1.76zM17.06 11.88l-1.59 1.59 1.06 1.06 1.59-1.59a1.25 1.25 0 0 1 1.77 0l1.61 1.61 1.06-1.06-1.61-1.61a2.76 2.76 0 0 0-3.89 0zM15.06 5.88l-3.59 3.59 1.06 1.06 3.59-3.59a2.76 2.76 0 0 0 0-3.89l-1.59-1.59-1.06 1.06 1.59 1.59c.48.49.48 1.29 0 1.77z',
  rating: 'M12 17.27L18.18 21l-1.64-7.03L22 9.24l-7.19-.61L12 2 9.19 8.63 2 9.24l5.46 4.73L5.82 21z',
  card: 'M22 3H2a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h20a2 2 0 0 0 2-2V5a2 2 0 0 0-2-2m0 16H2V5h20zm-8-2v-1.25c0-1.66-3.34-2.5-5-2.5s-5 .84-5 2.5V17zM9 7a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5m5 0v1h6V7zm0 2v1h6V9zm0 2v1h4v-1z',
  shield:
    'M12 1L3 5v6c0 5.55 3.84 10.74 9 12 5.16-1.26 9-6.45 9-12V5zm0 10.99h7c-.53 4.12-3.28 7.79-7 8.94V12H5V6.3l7-3.11z',
  more: 'M13 7h9v2h-9zm0 8h9v2h-9zm3-4h6v2h-6zm-3 1L8 7v4H2v2h6v4z',
  logout: 'M17 7l-1.41 1.41L18.17 11H8v2h10.17l-2.58 2.58L17 17l5-5M4 5h8V3H4a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h8v-2H4z',
} as const;

export type SettingsIconName = keyof typeof SHAPES | IconName;

export function SettingsIcon({ name, color }: { name: SettingsIconName; color: string }) {
  if (!Object.hasOwn(SHAPES, name)) return <FeatherIcon name={name as IconName} size={20} color={color} />;
  return (
    <Svg width={20} height={20} viewBox="0 0 24 24" aria-hidden>
      <Path d={SHAPES[name as keyof typeof SHAPES]} fill={color} />
    </Svg>
  );
}
