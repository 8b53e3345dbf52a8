import { ScrollView, View } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import { LocalStore } from '@/data/LocalStore';
import { WidgetModel } from '@/home/models/WidgetModel';
import { LinearGradient } from '@/kit/components/LinearGradient';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { type, useTheme } from '@/kit/components/theme';
import { showInAppNotification } from '@/kit/models/showBanner';
import { store } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';

const t = Ntrans.getAll();

/** The widget has the pictures under these names. Here: the sky from top to bottom, the sun, and two hills. */
const PICTURES: Record<string, [top: string, bottom: string, sun: string, far: string, near: string]> = {
  default: ['#E6F2FA', '#FCF1E4', '#FFC04A', '#B7D9EF', '#93C7E8'],
  sunset_light: ['#F6C7B6', '#FBE3C0', '#F7A35C', '#D98A86', '#A9607A'],
  blue_light: ['#BFE1F6', '#EAF6FD', '#FFFFFF', '#8CC3E8', '#5BA3D6'],
  desert_light: ['#F9E4BF', '#F6CF9C', '#F2B04C', '#DDA56A', '#BF7F4B'],
  fall: ['#F7D9A8', '#F3B98A', '#E8804A', '#B5633B', '#7A4A35'],
  night_dark: ['#12161D', '#33415A', '#F4E6B8', '#2C4356', '#142A3C'],
  pink_light: ['#FBD8E5', '#FDF0F4', '#FFFFFF', '#EDA3BE', '#CE7A9C'],
  orange_light: ['#FFE0B8', '#FFF3E2', '#FFB14A', '#F5B27A', '#E58F4F'],
};

async function choose(name: string): Promise<void> {
  await LocalStore.setItem('ANDROID_WIDGET_BG_IMAGE', name);
  await WidgetModel.setCurrentUserInfoInShared(store.userId);
  void showInAppNotification(Ntrans.getT(t.success), Ntrans.getT(t.changed_were_saved));
}

/** What stands behind the schedule on an Android phone's home screen. */
export function WidgetBackgrounds() {
  const { inkSoft } = useTheme();
  return (
    <ScrollView style={{ width: '100%' }} contentContainerStyle={{ padding: 20, gap: 16 }}>
      <NorimText text={Ntrans.getT(t.customize_widget_bg_desc)} style={[type('body'), { color: inkSoft }]} />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 10 }}>
        {Object.keys(PICTURES).map((name) => (
          <TouchableButton
            key={name}
            accessibilityLabel={name.replace(/_.*/, '')}
            onPress={() => void choose(name)}
            style={{ flexGrow: 1, flexBasis: '45%', aspectRatio: 1, borderRadius: 12, overflow: 'hidden' }}
          >
            <Picture name={name} />
          </TouchableButton>
        ))}
      </View>
    </ScrollView>
  );
}

function Picture({ name }: { name: string }) {
  const [top = '', bottom = '', sun, far, near] = PICTURES[name] ?? [];
  return (
    <LinearGradient colors={[top, bottom]} style={{ flex: 1 }}>
      <Svg width="100%" height="100%" viewBox="0 0 100 100" aria-hidden>
        <Circle cx="70" cy="38" r="11" fill={sun} />
        <Path d="M0 66Q26 48 54 62T100 58V100H0z" fill={far} />
        <Path d="M0 82Q34 68 62 80T100 78V100H0z" fill={near} />
      </Svg>
    </LinearGradient>
  );
}
