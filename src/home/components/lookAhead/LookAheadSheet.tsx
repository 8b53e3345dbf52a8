import { useWindowDimensions, View } from 'react-native';
import { Sheet } from '@/kit/components/modals/Sheet';
import type { ScreenNavigation } from '@/navigation/go';
import { Ntrans } from '@/translations/Ntrans';
import { LookAhead } from './LookAhead';

interface LookAheadSheetProps {
  isVisible: boolean;
  navigation: ScreenNavigation;
  onClose: () => void;
}

/** The browser's look ahead lies over the day. */
export function LookAheadSheet({ isVisible, navigation, onClose }: LookAheadSheetProps) {
  const { width, height } = useWindowDimensions();
  // There it looks like a phone's screen.
  const isNarrow = width < 500;
  const whole = { width, maxWidth: width, maxHeight: height, margin: -16, borderRadius: 0 };
  return (
    <Sheet
      size="wide"
      hasOwnScroll
      visible={isVisible}
      title={Ntrans.getT(Ntrans.getAll().look_ahead)}
      hidesTitle
      hidesCloseButton
      onHide={onClose}
      padding={0}
      paddingBottom={0}
      style={[{ paddingTop: 0, width: 'auto' }, isNarrow && whole]}
    >
      <View style={{ height: isNarrow ? height : height * 0.9 }}>
        <LookAhead navigation={navigation} onClose={onClose} />
      </View>
    </Sheet>
  );
}
