import { useMemo, useState } from 'react';
import { FlatList, View } from 'react-native';
import type { GoalRecord } from '@/folders/records';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, type, useTheme } from '@/kit/components/theme';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { useGlobal } from '@/store/GlobalContext';
import { store } from '@/store/store';
import { labelled } from '@/translations/labelled';
import { Ntrans } from '@/translations/Ntrans';
import { removeReminder } from '../../models/reminders';
import type { ReminderRecord } from '../../records';
import { isExpired } from '../../rules/folderReminder';
import { ReminderEditor } from './ReminderEditor';

/** What the person's phones remind them of in a folder, and the way to a new reminder. Habits list their own. */
export function RemindersList({ folder }: { folder: Pick<GoalRecord, 'id'> }) {
  const all = useGlobal(({ reminders }) => reminders);
  const reminders = useMemo(
    () =>
      all
        .filter(({ goalId, hasReminder }) => hasReminder && goalId === folder.id)
        .sort((one, other) => (one.dateCreated ?? 0) - (other.dateCreated ?? 0)),
    [all, folder.id],
  );
  const isLoading = useGlobal((global) => global.isLoading);
  const [isAdding, setAdding] = useState(false);
  const { inkSoft } = useTheme();
  const t = Ntrans.getAll();

  const remove = (reminder: ReminderRecord) =>
    showGlobalConfirm({
      message: Ntrans.getT(t.delete_this_item),
      okTitle: Ntrans.getT(t.delete),
      onOk: () => void removeReminder(reminder),
    });
  return (
    <View style={{ flex: 1, width: '100%' }}>
      <FlatList
        data={reminders}
        keyExtractor={({ id }) => id}
        style={{ flex: 1 }}
        contentContainerStyle={{ gap: 10, padding: 12 }}
        refreshing={isLoading && reminders.length > 0}
        onRefresh={() => void store.reload()}
        ListEmptyComponent={
          <NorimText
            text={Ntrans.getT(t.no_reminders_found)}
            style={[type('body'), { color: inkSoft, textAlign: 'center', paddingVertical: 40 }]}
          />
        }
        renderItem={({ item }) => <ReminderRow reminder={item} onRemove={remove} />}
      />
      <NorimOfficialButton
        text={Ntrans.getT(t.new_reminder)}
        onPress={() => setAdding(true)}
        top={8}
        style={{ marginBottom: 28 }}
      />
      <ReminderEditor
        folder={folder}
        isVisible={isAdding}
        onClose={() => setAdding(false)}
        onSaved={() => setAdding(false)}
      />
    </View>
  );
}

interface ReminderRowProps {
  reminder: ReminderRecord;
  onRemove: (reminder: ReminderRecord) => void;
}

function ReminderRow({ reminder, onRemove }: ReminderRowProps) {
  const { surface, cardShadow, ink, inkSoft, iconSoft, dangerText } = useTheme();
  const { reminderText, displayText = '', isRoutine } = reminder;
  const t = Ntrans.getAll();
  return (
    <TouchableButton
      accessibilityLabel={labelled(t.delete, reminderText)}
      onPress={() => onRemove(reminder)}
      style={[
        { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, borderRadius: 8, backgroundColor: surface },
        cardShadow,
      ]}
    >
      <FeatherIcon name="clock" size={18} color={iconSoft} />
      <View style={{ flex: 1 }}>
        <NorimText
          text={`${reminderText}${isRoutine ? ` (${Ntrans.getT(t.routine)})` : ''}`}
          style={[type('item'), { color: ink }]}
        />
        <NorimText text={displayText} style={[type('note'), { color: inkSoft }]} />
        {isExpired(reminder, Date.now()) && (
          <NorimText text={Ntrans.getT(t.expired)} style={[type('note'), font('medium'), { color: dangerText }]} />
        )}
      </View>
      <FeatherIcon name="trash-2" size={18} color={iconSoft} />
    </TouchableButton>
  );
}
