import { useWindowDimensions } from 'react-native';
import { Ntrans } from '@/translations/Ntrans';
import { convertHexToRgbA } from '../rules/colors';
import { LinearGradient } from './LinearGradient';
import { NorimKeyboardView } from './NorimKeyboardView';
import { NorimOfficialButton } from './NorimOfficialButton';
import { useTheme } from './theme';

interface NorimKeyboardAwareSaveButtonProps {
  text?: string;
  color?: string;
  onPress?: () => void;
  isLoading?: boolean;
  loadingColor?: string;
  bottom?: number;
}

/** An editor's Save, at the bottom of the screen or on top of the open keyboard. */
export function NorimKeyboardAwareSaveButton({
  text = Ntrans.getT(Ntrans.getAll().save),
  color,
  onPress,
  isLoading,
  loadingColor,
  bottom = 0,
}: NorimKeyboardAwareSaveButtonProps) {
  const { ground } = useTheme();
  const { width } = useWindowDimensions();
  return (
    <NorimKeyboardView>
      <LinearGradient
        colors={[convertHexToRgbA(ground, 0) ?? 'transparent', ground]}
        locations={[0, 0.4]}
        style={{ paddingTop: 24, paddingBottom: 30 + Math.max(0, bottom), alignItems: 'center' }}
      >
        <NorimOfficialButton
          top={0}
          text={text}
          color={color}
          onPress={onPress}
          isLoading={isLoading}
          loadingColor={loadingColor}
          minWidth={width * 0.9}
        />
      </LinearGradient>
    </NorimKeyboardView>
  );
}
