import { ScrollView, View, type ViewStyle } from 'react-native';
import { webUrl } from '@/configuration';
import { FeatherIcon, type IconName } from '@/kit/components/FeatherIcon';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { PlatformImage } from '@/kit/components/PlatformImage';
import { pageTitle } from '@/kit/components/pageTitle';
import { type, useTheme } from '@/kit/components/theme';
import { useColumnWidth } from '@/kit/components/useColumnWidth';
import { readable } from '@/kit/rules/readable';
import feature from '../../../assets/feature.svg';
import logo from '../../../assets/logo.svg';
import showcase from '../../../assets/showcase.svg';

/** Below, the longest titles of the tiles wouldn't fit beside each other. */
const ROOM_FOR_THREE = 680;

/** What Norim is, for who has no account. */
export function MainStaticPage() {
  const { surface, cardShadow, ground, accent, purple, blue, green } = useTheme();
  const columnWidth = useColumnWidth();
  const isWide = columnWidth >= ROOM_FOR_THREE;
  const row: ViewStyle = { flexDirection: isWide ? 'row' : 'column', gap: 28 };
  const card: ViewStyle = {
    padding: 28,
    borderRadius: 20,
    backgroundColor: surface,
    ...cardShadow,
  };
  return (
    <ScrollView style={{ flex: 1, backgroundColor: ground }}>
      <View style={{ width: columnWidth, alignSelf: 'center', gap: 28, paddingVertical: 40 }}>
        <PlatformImage source={logo} alt="Norim" style={{ width: 70, height: 70, alignSelf: 'center' }} />

        <View style={card}>
          <View style={[row, { alignItems: 'center' }]}>
            <View style={{ flex: isWide ? 1 : undefined }}>
              <Title text="Get More Done Together" isFirst />
              <View style={{ width: 60, height: 4, borderRadius: 2, marginTop: 12, backgroundColor: accent }} />
              <Description text="Norim brings your plans, habits, tasks and notes into one app, so that you and your team can turn ideas into finished work." />
            </View>
            <PlatformImage source={feature} style={{ width: 290, height: 218 }} />
          </View>
          <View style={{ flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 16 }}>
            <NorimOfficialButton text="Download App" onPress={() => location.assign(`${webUrl()}/download.html`)} />
            <NorimOfficialButton text="Launch Web App" color={purple} onPress={() => location.assign('/')} />
          </View>
        </View>

        <View style={[row, { gap: 16 }]}>
          <Tile
            title="Cost Efficiency"
            color={blue}
            icon="paperclip"
            text="One app for your day instead of many subscriptions."
          />
          <Tile
            title="Collaboration"
            color={purple}
            text="Shared folders, boards and whiteboards for working together."
          />
          <Tile title="Convenience" color={green} text="Private and work plans side by side." />
        </View>

        <View style={[card, row, { alignItems: 'center' }]}>
          <View style={{ flex: isWide ? 1 : undefined }}>
            <Title text="Why Norim?" />
            <Description text="Norim gives you simple tools for planning each day, at no extra cost, and leaves you more time for the things that matter." />
            <Description text="Everything you plan lives in one place: less noise, more done." />
          </View>
          <PlatformImage source={showcase} style={{ width: 290, height: 218 }} />
        </View>
      </View>
    </ScrollView>
  );
}

function Title({ text, isFirst = false }: { text: string; isFirst?: boolean }) {
  const { ink } = useTheme();
  return (
    <NorimText text={text} props={isFirst ? pageTitle : { role: 'heading' }} style={[type('screen'), { color: ink }]} />
  );
}

function Description({ text }: { text: string }) {
  const { inkSoft } = useTheme();
  return <NorimText text={text} style={[type('long'), { marginTop: 16, color: inkSoft }]} />;
}

function Tile({ title, color, icon, text }: { title: string; color: string; icon?: IconName; text: string }) {
  const { surface, cardShadow, inkSoft } = useTheme();
  const badge: ViewStyle = { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' };
  return (
    <View style={{ flex: 1, padding: 16, borderRadius: 12, backgroundColor: surface, ...cardShadow }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 12 }}>
        <View style={[badge, { backgroundColor: readable(color, surface, 3) }]}>
          <FeatherIcon name={icon} color="white" />
        </View>
        <NorimText text={title} style={[type('strong'), { flex: 1 }]} />
      </View>
      <NorimText text={text} style={[type('body'), { marginTop: 12, color: inkSoft }]} />
    </View>
  );
}
