import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { keepSettings } from '@/store/keptSettings';
import type { StreakStyle } from '@/store/rules/storedSettings';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import { Choice } from '../Choice';

const t = Ntrans.getAll();
const STYLES: { id: StreakStyle; text: string }[] = [
  { id: 'ELABORATIVE', text: t.elaborative },
  { id: 'SIMPLE', text: t.simple },
  { id: 'NONE', text: t.none },
];

export function StreakStyleChoice() {
  const { inkSoft } = useTheme();
  const { streakStyle } = useSettings();
  return (
    <>
      <Choice
        options={STYLES.map(({ text }) => text)}
        chosen={STYLES.findIndex(({ id }) => id === streakStyle)}
        onChoose={(index) => void keepSettings({ streakStyle: STYLES[index]?.id })}
      />
      <NorimText
        text={Ntrans.getT(t.steak_celebration_style_explainer)}
        style={[type('body'), { color: inkSoft, textAlign: 'center', margin: 16 }]}
      />
    </>
  );
}
