import { ScrollView } from 'react-native';
import type { ScreenProps } from '@/navigation/go';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import { SettingsGroup } from '../components/SettingsGroup';
import { SettingsPage, settingsContent } from '../components/SettingsPage';
import { SettingsSwitch } from '../components/SettingsSwitch';
import { saveAndSay } from '../components/saved';

const t = Ntrans.getAll();
const SWITCHES = [
  { name: 'isHapticsOn', text: t.enable_haptics },
  { name: 'isFocusTimeOn', text: t.enable_focus_time_in_main_menu },
  { name: 'ignoresTaskDuration', text: t.prevent_tasks_expansion_outside_timeline },
] as const;

export function GeneralSettingsScreen({ navigation }: ScreenProps) {
  const settings = useSettings();
  return (
    <SettingsPage title={t.general_settings} onBack={() => navigation.goBack()}>
      <ScrollView contentContainerStyle={settingsContent}>
        <SettingsGroup>
          {SWITCHES.map(({ name, text }) => (
            <SettingsSwitch
              key={name}
              text={Ntrans.getT(text)}
              isOn={settings[name]}
              onChange={(isOn) => saveAndSay({ [name]: isOn })}
            />
          ))}
        </SettingsGroup>
      </ScrollView>
    </SettingsPage>
  );
}
