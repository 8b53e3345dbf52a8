import { I18nManager, View } from 'react-native';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { type, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';

/** The phone's language or English. From then on all that is drawn speaks it, also after a restart. */
export function LanguageChoice({ onChange }: { onChange: () => void }) {
  const { ink } = useTheme();
  const t = Ntrans.getAll();
  const followDevice = async () => {
    await Ntrans.setDefaultLanguageAsDeviceLanguage();
    I18nManager.allowRTL(true);
    await Ntrans.translateTheEntireCatalog();
    onChange();
  };
  const stayEnglish = () => {
    Ntrans.setDefaultLanguageToEnglish();
    // From the next start. Arabic phones would lay out English from the right, too.
    I18nManager.allowRTL(false);
    onChange();
  };
  return (
    <View style={{ width: '100%', maxWidth: 342, alignSelf: 'center', gap: 8 }}>
      <NorimOfficialButton
        text={Ntrans.getT(t.continue_with_your_phone_language)}
        onPress={followDevice}
        top={0}
        minWidth="100%"
        fontSize={15}
        sidePadding={8}
      />
      <TouchableButton
        onPress={stayEnglish}
        style={{ minHeight: 48, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 12 }}
      >
        <NorimText
          text={Ntrans.getT(t.continue_in_english)}
          style={[type('strong'), { color: ink, textAlign: 'center' }]}
        />
      </TouchableButton>
    </View>
  );
}
