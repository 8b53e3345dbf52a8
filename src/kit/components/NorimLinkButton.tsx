import { type StyleProp, Text, type TextStyle } from 'react-native';
import { siteLinks } from '@/translations/siteLinks';
import { openLink } from '../models/openLink';
import { inSight } from '../rules/inSight';
import { palette } from '../rules/palette';
import { ROOM } from './TouchableButton';
import { font } from './theme';

interface NorimLinkButtonProps {
  text?: string;
  url?: string;
  isPrivacy?: boolean;
  isEULA?: boolean;
  color?: string;
  /** Where the text alone doesn't say what it is about. */
  accessibilityLabel?: string;
  style?: StyleProp<TextStyle>;
  /** Null opens the page of the other properties; missing does nothing. */
  onPress?: (() => void) | null;
}

export function NorimLinkButton({
  text = '',
  url = '',
  isPrivacy,
  isEULA,
  color = palette.whiteSoft,
  style,
  accessibilityLabel,
  onPress,
}: NorimLinkButtonProps) {
  const page = isPrivacy ? `${siteLinks.home}/PrivacyPolicy.html` : isEULA ? `${siteLinks.home}/EULA.html` : url;
  return (
    <Text
      aria-label={accessibilityLabel}
      {...ROOM}
      role={onPress ? 'button' : 'link'}
      onPress={onPress === null ? () => openLink(page) : onPress}
      style={[font(), { color, padding: 5, fontSize: 12, textDecorationLine: 'underline' }, style]}
    >
      {inSight(text)}
    </Text>
  );
}
