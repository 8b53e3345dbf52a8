import { ScrollView } from 'react-native';
import { AgendaModel } from '@/agenda/models/AgendaModel';
import { NorimNumericInput } from '@/forms/components/NorimNumericInput';
import { DaysSelector } from '@/forms/components/recurrence/DaysSelector';
import { NorimText } from '@/kit/components/NorimText';
import { type, useTheme } from '@/kit/components/theme';
import type { ScreenProps } from '@/navigation/go';
import { settings, useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import { SettingsGroup } from '../components/SettingsGroup';
import { SettingsPage, settingsContent } from '../components/SettingsPage';
import { SettingsSwitch } from '../components/SettingsSwitch';
import { saveAndSay } from '../components/saved';
import { withOrWithout } from '../rules/withOrWithout';

const t = Ntrans.getAll();
const KINDS = [
  { id: 'EVENTS', text: t.events },
  { id: 'TASKS', text: t.tasks },
  { id: 'ROUTINES', text: t.habits },
];

function enable(remindsOfEveryItem: boolean): void {
  saveAndSay({ remindsOfEveryItem });
  if (remindsOfEveryItem) void AgendaModel.askToRing();
}

/** Reminders before each item of the day. */
export function SmartRemindersScreen({ navigation }: ScreenProps) {
  const { ink } = useTheme();
  const { remindsOfEveryItem, remindedKinds, minutesBeforeItems, remindedWeekdays } = useSettings();
  const text = (key: string) => (
    <NorimText text={Ntrans.getT(key)} style={[type('body'), { color: ink, marginTop: 8 }]} />
  );
  return (
    <SettingsPage title={t.smart_reminders} onBack={() => navigation.goBack()}>
      <ScrollView contentContainerStyle={settingsContent}>
        <SettingsGroup title={t.smart_reminders} description={t.reminder_me_each_item_on_daily_schedule_desc_NEW}>
          <SettingsSwitch text={Ntrans.getT(t.enable_reminders)} isOn={remindsOfEveryItem} onChange={enable} />
        </SettingsGroup>
        {remindsOfEveryItem && (
          <>
            <SettingsGroup>
              {text(t.reminder_me_each_item_on_daily_schedule_choose)}
              {KINDS.map(({ id, text }) => (
                <SettingsSwitch
                  key={id}
                  text={Ntrans.getT(text)}
                  isOn={remindedKinds.includes(id)}
                  onChange={(isOn) =>
                    saveAndSay({ remindedKinds: withOrWithout(settings.get().remindedKinds, id, isOn) })
                  }
                />
              ))}
              {text(t.reminder_me_each_item_on_daily_schedule_minutes)}
              <NorimNumericInput
                size="medium"
                min={5}
                max={30}
                value={minutesBeforeItems}
                unit={Ntrans.getCounted('minutes', minutesBeforeItems)}
                getCount={(minutes) => saveAndSay({ minutesBeforeItems: minutes })}
              />
            </SettingsGroup>
            <SettingsGroup>
              <NorimText
                text={Ntrans.getT(t.smart_reminders_days)}
                style={[type('body'), { color: ink, marginBottom: 14 }]}
              />
              <DaysSelector
                value={remindedWeekdays ?? []}
                refusal={t.smart_reminders_at_least}
                onSelectionChanged={(days) => saveAndSay({ remindedWeekdays: days })}
              />
            </SettingsGroup>
          </>
        )}
      </ScrollView>
    </SettingsPage>
  );
}
