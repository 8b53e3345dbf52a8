import { useCallback, useEffect, useRef, useState } from 'react';
import { FlatList, View } from 'react-native';
import type { Page } from '@/data/pages';
import type { GoalRecord } from '@/folders/records';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, type, useTheme } from '@/kit/components/theme';
import { showInAppAlert } from '@/kit/models/showBanner';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import { getReminders, removeReminder } from '../../models/folderReminders';
import type { ReminderRecord } from '../../records';
import { ReminderEditor } from './ReminderEditor';

const PAGE = 20;
const NOTHING: Page<ReminderRecord> = { items: [], lastDocument: null, canLoadMore: true };

/** What the phone reminds the person of in a folder, and the way to a new reminder. */
export function RemindersList({ folder }: { folder: Pick<GoalRecord, 'id'> }) {
  const [page, setPage] = useState(NOTHING);
  const [isLoading, setLoading] = useState(true);
  const [isAdding, setAdding] = useState(false);
  const { inkSoft } = useTheme();
  const t = Ntrans.getAll();
  const latest = useRef(0);

  const load = useCallback(
    async (known: Page<ReminderRecord>) => {
      const mine = ++latest.current;
      setLoading(true);
      try {
        const next = await getReminders(folder.id, { pageSize: PAGE, cursor: known.lastDocument });
        if (mine === latest.current) setPage({ ...next, items: [...known.items, ...next.items] });
      } catch (error) {
        report(error, "reading a folder's reminders");
      }
      if (mine === latest.current) setLoading(false);
    },
    [folder.id],
  );
  useEffect(() => void load(NOTHING), [load]);

  const remove = ({ id }: ReminderRecord) =>
    showGlobalConfirm({
      message: Ntrans.getT(t.delete_this_item),
      okTitle: Ntrans.getT(t.delete),
      async onOk() {
        if (await removeReminder(folder.id, id)) {
          setPage((before) => ({ ...before, items: before.items.filter((each) => each.id !== id) }));
        } else void showInAppAlert(Ntrans.getT(t.error), Ntrans.getT(t.error_occurred_try_again));
      },
    });
  return (
    <View style={{ flex: 1, width: '100%' }}>
      <FlatList
        data={page.items}
        keyExtractor={({ id }) => id}
        style={{ flex: 1 }}
        contentContainerStyle={{ gap: 10, padding: 12 }}
        refreshing={isLoading && page.items.length > 0}
        onRefresh={() => void load(NOTHING)}
        onEndReached={() => page.canLoadMore && !isLoading && void load(page)}
        ListEmptyComponent={
          isLoading ? null : (
            <NorimText
              text={Ntrans.getT(t.no_reminders_found)}
              style={[type('body'), { color: inkSoft, textAlign: 'center', paddingVertical: 40 }]}
            />
          )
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
        onSaved={() => {
          setAdding(false);
          void load(NOTHING);
        }}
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
  const { reminderText, displayText = '', isRoutine, isExpired } = reminder;
  const t = Ntrans.getAll();
  return (
    <TouchableButton
      accessibilityLabel={`${Ntrans.getT(t.delete)}: ${reminderText}`}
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
        {isExpired && (
          <NorimText text={Ntrans.getT(t.expired)} style={[type('note'), font('medium'), { color: dangerText }]} />
        )}
      </View>
      <FeatherIcon name="trash-2" size={18} color={iconSoft} />
    </TouchableButton>
  );
}
