import Svg, { Circle, Path, Rect, Text } from 'react-native-svg';
import type { LinkedCalendar } from '@/agenda/models/linkedCalendars';
import { font } from '@/kit/components/theme';

const SIZE = 32;

/** Keeps the place of the services' own logos. */
export function CalendarLogo({ calendar }: { calendar: LinkedCalendar }) {
  return (
    <Svg width={SIZE} height={SIZE} viewBox="0 0 32 32" aria-hidden>
      {calendar === 'calendly' ? (
        <>
          <Rect width="32" height="32" rx="8" fill="#146A91" />
          <Circle cx="16" cy="16" r="8.5" fill="none" stroke="#ffffff" strokeWidth="3.5" />
          <Path d="M16 11.5V16.5L19 18.5" fill="none" stroke="#ffffff" strokeWidth="2.5" strokeLinecap="round" />
        </>
      ) : (
        <>
          <Rect x="1" y="3" width="30" height="28" rx="6" fill="#ffffff" stroke="#D1D7DE" />
          <Path d="M1 12V9a6 6 0 0 1 6-6h18a6 6 0 0 1 6 6v3z" fill="#53A5DB" />
          <Path d="M9 1V6M23 1V6" stroke="#146A91" strokeWidth="3" strokeLinecap="round" />
          <Text x="16" y="26" fontSize="11" textAnchor="middle" fill="#146A91" {...font('bold')}>
            12
          </Text>
        </>
      )}
    </Svg>
  );
}
