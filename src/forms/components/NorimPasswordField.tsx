import { useId, useState } from 'react';
import { type StyleProp, TextInput, type TextStyle, View } from 'react-native';
import { enterKey } from '@/kit/components/enterKey';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { Problem } from '@/kit/components/Problem';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import { type FieldHints, tellFault, useFieldLook } from './fieldLook';
import { keepFocus } from './keepFocus';
import { type InputHandle, useInputHandle } from './useInputHandle';

interface NorimPasswordFieldProps extends FieldHints {
  password?: string | null;
  onChangeText: (text: string) => void;
  placeholder?: string;
  /** "new-password" where one is chosen, so that password managers offer one. */
  autoComplete?: FieldHints['autoComplete'];
  /** Why what was typed can't be taken. */
  error?: string | null;
  onSubmitEditing?: () => void;
  onRef?: (handle: InputHandle) => void;
  thinBorder?: boolean;
  /** False on pictures and coloured grounds. */
  followsColorScheme?: boolean;
  fontFamily?: string;
  _style?: StyleProp<TextStyle>;
}

/** Hidden while typing, with an eye to look at it. */
export function NorimPasswordField({
  password,
  onChangeText,
  placeholder = Ntrans.getT(Ntrans.getAll().password),
  autoComplete = 'current-password',
  error,
  onSubmitEditing,
  onRef,
  thinBorder = false,
  followsColorScheme = true,
  fontFamily,
  _style,
  ...hints
}: NorimPasswordFieldProps) {
  const t = Ntrans.getAll();
  const { inkSoft, accent } = useTheme();
  const reasonId = useId();
  const [isFocused, setIsFocused] = useState(false);
  const [isHidden, setIsHidden] = useState(true);
  const look = useFieldLook({ isFocused, isWrong: !!error, isBare: !followsColorScheme });
  const input = useInputHandle(password, onRef);
  const soft = followsColorScheme ? inkSoft : 'rgba(255,255,255,.8)';

  return (
    <View style={{ width: '100%' }}>
      <TextInput
        {...hints}
        {...enterKey(hints.submitBehavior)}
        {...tellFault(error, reasonId)}
        ref={input.ref}
        aria-label={placeholder}
        value={input.text}
        onChangeText={(text) => {
          input.setText(text);
          onChangeText(text);
        }}
        placeholder={placeholder}
        placeholderTextColor={soft}
        selectionColor={followsColorScheme ? accent : 'white'}
        secureTextEntry={isHidden}
        autoComplete={autoComplete}
        autoCorrect={false}
        autoCapitalize="none"
        keyboardAppearance="dark"
        onSubmitEditing={() => onSubmitEditing?.()}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        style={[
          { width: '100%', height: 56, paddingLeft: 16, paddingRight: 52 },
          look,
          thinBorder && !isFocused && !error && { borderWidth: 0.8 },
          !followsColorScheme && { color: 'white' },
          fontFamily !== undefined && { fontFamily },
          _style,
        ]}
      />
      <TouchableButton
        {...keepFocus}
        tabIndex={hints.tabIndex}
        accessibilityLabel={Ntrans.getT(isHidden ? t.show_password : t.hide_password)}
        onPress={() => setIsHidden(!isHidden)}
        style={{
          position: 'absolute',
          top: 4,
          right: 4,
          width: 48,
          height: 48,
          alignItems: 'center',
          justifyContent: 'center',
        }}
      >
        <FeatherIcon name={isHidden ? 'eye' : 'eye-off'} size={20} color={soft} />
      </TouchableButton>
      {error ? <Problem id={reasonId} text={error} /> : null}
    </View>
  );
}
