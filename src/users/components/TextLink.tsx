import { NorimText } from '@/kit/components/NorimText';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { type, useTheme } from '@/kit/components/theme';

interface TextLinkProps {
  text: string;
  onPress: () => void;
}

/** Leads to the other form. High enough for a thumb. */
export function TextLink({ text, onPress }: TextLinkProps) {
  const { accentText } = useTheme();
  return (
    <TouchableButton
      onPress={onPress}
      style={{ minHeight: 44, paddingHorizontal: 8, alignSelf: 'center', justifyContent: 'center' }}
    >
      <NorimText
        text={text}
        style={[type('item'), { color: accentText, textAlign: 'center', textDecorationLine: 'underline' }]}
      />
    </TouchableButton>
  );
}
