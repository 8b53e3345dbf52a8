import { isValidElement, type ReactElement, useEffect, useEffectEvent, useState } from 'react';
import { FlatList, View } from 'react-native';
import { NorimTextField } from '@/forms/components/NorimTextField';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimOpacityButton } from '@/kit/components/NorimOpacityButton';
import { NorimText } from '@/kit/components/NorimText';
import { PlatformImage } from '@/kit/components/PlatformImage';
import { type, useTheme } from '@/kit/components/theme';
import { showInAppAlert } from '@/kit/models/showBanner';
import { inSight } from '@/kit/rules/inSight';
import { useGlobal } from '@/store/GlobalContext';
import { Ntrans } from '@/translations/Ntrans';
import { GoalModel } from '../models/GoalModel';
import type { GoalRecord } from '../records';
import { folderAtFirst, foldersToChoose, takesItems } from '../rules/folderChoice';
import { FoundRow } from './FoundRow';

interface FolderPickerProps {
  onChoose: (folder: GoalRecord) => void;
  /** For tasks, notes and habits. */
  isForItems?: boolean;
  /** Chooses by itself, once the folders are there. */
  beginsWithOwn?: boolean;
  /** The folders come when the field is touched, and go when one has been chosen. */
  isFolded?: boolean;
  placeholder?: string;
  chosenId?: string;
  /** Offers none that belong to others. */
  isOwnOnly?: boolean;
  /** Somebody came to type. */
  isFocused?: boolean;
  onSearch?: (query: string) => void;
  /** Other things that were found, each with its `key`. They scroll with the folders. */
  below?: readonly ReactElement[];
}

/** The person's folders, to put something into one of them. Who has none gets one here. */
export function FolderPicker(props: FolderPickerProps) {
  const {
    onChoose,
    isForItems,
    beginsWithOwn,
    isFolded = false,
    placeholder,
    chosenId,
    isOwnOnly = false,
    below = [],
  } = props;
  const all = useGlobal((global) => global.goals);
  const uid = useGlobal(({ currentUser }) => currentUser.id);
  const goals = all.filter((folder) => (!isForItems || takesItems(folder)) && (!isOwnOnly || folder.userId === uid));
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(!isFolded);
  const [isMaking, setMaking] = useState(false);
  const { inkSoft } = useTheme();
  const t = Ntrans.getAll();

  const choose = (folder: GoalRecord) => {
    if (isFolded) {
      setQuery(inSight(folder.title ?? '', 1));
      setOpen(false);
    }
    onChoose(folder);
  };
  const first = beginsWithOwn && !chosenId && !query ? folderAtFirst(goals, { uid }) : null;
  const begin = useEffectEvent(() => first && choose(first));
  const hasFirst = !!first;
  useEffect(() => {
    if (hasFirst) begin();
  }, [hasFirst]);

  const make = async () => {
    setMaking(true);
    const folder = await GoalModel.createInitialGoalOnSignup({ title: Ntrans.getT(t.untitled_board), isStocked: true });
    setMaking(false);
    if (folder) choose(folder);
    else void showInAppAlert(Ntrans.getT(t.error), Ntrans.getT(t.error_occurred_try_again));
  };

  return (
    <View style={{ flexShrink: 1, gap: 12 }}>
      <NorimTextField
        value={query}
        autoFocus={props.isFocused}
        onChangeText={(text) => {
          setQuery(text);
          props.onSearch?.(text);
        }}
        onFocus={() => setOpen(true)}
        placeholder={placeholder ?? Ntrans.getT(t.search_your_boards)}
        showClearIcon
      />
      {isOpen && (
        <FlatList
          data={[...foldersToChoose(goals, query), ...below]}
          keyExtractor={(row) => (isValidElement(row) ? String(row.key) : (row as GoalRecord).id)}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          style={{ flexShrink: 1 }}
          // Clear of a phone's lower edge.
          contentContainerStyle={{ paddingBottom: isFolded ? 20 : 48 }}
          renderItem={({ item: row }) => {
            if (isValidElement(row)) return row;
            const folder = row as GoalRecord;
            return <FolderRow folder={folder} isChosen={folder.id === chosenId} onPress={() => choose(folder)} />;
          }}
          ListEmptyComponent={
            <View style={{ alignItems: 'center', gap: 16, padding: 16 }}>
              <NorimText
                text={Ntrans.getT(isMaking ? t.loading : t.empty_boards_desc)}
                style={[type('body'), { color: inkSoft, textAlign: 'center' }]}
              />
              <NorimOpacityButton text={Ntrans.getT(t.make_me_a_quick_board)} disabled={isMaking} onPress={make} />
            </View>
          }
        />
      )}
    </View>
  );
}

interface FolderRowProps {
  folder: GoalRecord;
  isChosen: boolean;
  onPress: () => void;
}

function FolderRow({ folder, isChosen, onPress }: FolderRowProps) {
  const { accent, accentText, line } = useTheme();
  const picture = folder.fixedGoalBackground;
  return (
    <FoundRow
      onPress={onPress}
      lead={
        picture ? (
          <PlatformImage source={{ uri: picture }} style={[ROUND, { borderWidth: 1, borderColor: line }]} />
        ) : (
          <View style={[ROUND, { backgroundColor: folder.bgColors?.[0] ?? accent }]}>
            <FeatherIcon name="folder" size={18} color="white" />
          </View>
        )
      }
    >
      <NorimText text={folder.title} props={{ numberOfLines: 3 }} style={[type('strong'), { flex: 1, fontSize: 14 }]} />
      {isChosen && <FeatherIcon name="check" size={20} color={accentText} />}
    </FoundRow>
  );
}

const ROUND = { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' } as const;
