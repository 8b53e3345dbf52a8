import { useWindowDimensions, View } from 'react-native';
import { RoutineIcon } from '@/forms/components/icons/RoutineIcon';
import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, useTheme } from '@/kit/components/theme';
import { useWasPainted } from '@/kit/components/useWasPainted';
import { go } from '@/navigation/go';
import { AUTOMATION_NAME } from '@/projects/records';
import { Ntrans } from '@/translations/Ntrans';
import { openChat } from '../../components/openChat';
import type { FolderTool } from '../../rules/folderView';
import type { FolderPageProps } from './folderPage';

const t = Ntrans.getAll();

const LOOKS: Record<FolderTool, { icon?: IconName; label: string }> = {
  search: { icon: 'search', label: t.search },
  /** A robot, which the other icons lack. */
  automations: { label: AUTOMATION_NAME },
  members: { icon: 'bar-chart-2', label: t.stats },
  notes: { icon: 'file-text', label: t.notes },
  chat: { icon: 'message-circle', label: t.comments },
  more: { icon: 'more-horizontal', label: t.more },
};

/** A project's tools and the guest's label need as much in one line. */
const ONE_LINE = 480;

interface FolderBarProps extends FolderPageProps {
  onSearch?: () => void;
  isSearching?: boolean;
}

/** Close at the left, what the folder's kind offers at the right. */
export function FolderBar({ page, onSearch, isSearching = false }: FolderBarProps) {
  const { surface, buttonShadow, ink, accentTint } = useTheme();
  const { view, navigation, asMember, openSection, onMore, leave } = page;
  const { width } = useWindowDimensions();
  const isLabelBelow = width < ONE_LINE && view.tools.length > 3;
  const actions: Record<FolderTool, () => void> = {
    search: () => onSearch?.(),
    automations: () => go(navigation, 'automations', { id: page.folder.id }),
    members: () => openSection('members'),
    notes: () => openSection('notes'),
    chat: () => openChat(navigation, page.folder),
    more: onMore,
  };
  const group = { flexDirection: 'row', height: 48, borderRadius: 24, backgroundColor: surface } as const;
  return (
    <View style={{ width: '100%', flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', zIndex: 2 }}>
      <TouchableButton
        accessibilityLabel={Ntrans.getT(t.close)}
        onPress={leave}
        hoverStyle={{ backgroundColor: accentTint }}
        style={[group, buttonShadow, { width: 48, alignItems: 'center', justifyContent: 'center' }]}
      >
        <FeatherIcon name="x" size={22} />
      </TouchableButton>
      {page.isGuest && !isLabelBelow && <GuestLabel page={page} />}
      <View style={[group, buttonShadow, { paddingHorizontal: 4 }]}>
        {view.tools.map((tool) => {
          const { icon, label } = LOOKS[tool];
          return (
            <TouchableButton
              key={tool}
              accessibilityLabel={Ntrans.getT(label)}
              // Everybody may look for something.
              onPress={tool === 'search' ? onSearch : asMember(actions[tool])}
              hoverStyle={{ backgroundColor: accentTint }}
              style={[
                { width: 46, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
                tool === 'search' && isSearching && { backgroundColor: accentTint },
              ]}
            >
              {icon ? <FeatherIcon name={icon} size={21} color={ink} /> : <Robot color={ink} />}
            </TouchableButton>
          );
        })}
      </View>
      {page.isGuest && isLabelBelow && (
        <View style={{ width: '100%', marginTop: 10 }}>
          <GuestLabel page={page} />
        </View>
      )}
    </View>
  );
}

/** Whoever isn't signed in gets there by it, and comes back here. */
function GuestLabel({ page: { view, onJoin } }: FolderPageProps) {
  const { yellow, darkInk } = useTheme();
  return (
    <TouchableButton
      disabled={view.role !== 'guest'}
      onPress={onJoin}
      style={{
        height: 28,
        alignSelf: 'center',
        justifyContent: 'center',
        paddingHorizontal: 14,
        borderRadius: 14,
        backgroundColor: yellow,
      }}
    >
      <NorimText text={Ntrans.getT(t.guest_mode)} style={[font('bold'), { fontSize: 12, color: darkInk }]} />
    </TouchableButton>
  );
}

/** It has a font of its own, which the folder needn't wait for. */
function Robot({ color }: { color: string }) {
  return useWasPainted() && <RoutineIcon icon="robot" size={20} color={color} />;
}
