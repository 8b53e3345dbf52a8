import { NorimGenericButtonsToggler } from '@/forms/components/NorimButtonsToggler';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import { keepSettings } from '@/store/keptSettings';
import type { StreakStyle } from '@/store/rules/storedSettings';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';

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
      <NorimGenericButtonsToggler
        isStretched
        categories={STYLES.map(({ id, text }) => ({ id, title: Ntrans.getT(text) }))}
        selectedIndex={STYLES.findIndex(({ id }) => id === streakStyle)}
        onSelectCategory={({ id }) => void keepSettings({ streakStyle: id })}
      />
      <NorimText
        text={Ntrans.getT(t.steak_celebration_style_explainer)}
        style={[type('body'), { color: inkSoft, textAlign: 'center', margin: 16 }]}
      />
    </>
  );
}
