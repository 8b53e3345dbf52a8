import type { ScreenProps } from '@/navigation/go';
import { store } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';
import { Appearance } from '../components/appearance/Appearance';
import { SettingsPage } from '../components/SettingsPage';

export function AppearanceScreen({ navigation }: ScreenProps) {
  const leave = () => {
    void store.refreshUserInfo();
    // Past the list: people want to see what has become of their day.
    navigation.pop(2);
  };
  return (
    <SettingsPage title={Ntrans.getAll().customize_app} onBack={leave}>
      <Appearance />
    </SettingsPage>
  );
}
