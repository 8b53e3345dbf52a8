import { useId, useRef, useState } from 'react';
import { Text, TextInput, View, type ViewProps } from 'react-native';
import { markWords } from '@/data/rules/markWords';
import { enterKey } from '@/kit/components/enterKey';
import { FeatherIcon } from '@/kit/components/FeatherIcon';
import { NorimText } from '@/kit/components/NorimText';
import { Problem } from '@/kit/components/Problem';
import { TouchableButton } from '@/kit/components/TouchableButton';
import { font, type, useTheme } from '@/kit/components/theme';
import { inSight } from '@/kit/rules/inSight';
import { Ntrans } from '@/translations/Ntrans';
import { cleanTextFromEmojis, matchingSuggestions, suggestedTitle } from '../rules/suggestions';
import { tellFault, useFieldLook } from './fieldLook';
import { keepFocus } from './keepFocus';
import { type InputHandle, useInputHandle } from './useInputHandle';

interface NorimAutoCompleteTextInputProps {
  suggestions?: string[];
  /** Gets texts without emoji. */
  onChangeText: (text: string) => void;
  onSubmitEditing?: () => void;
  placeHolder?: string;
  hint?: string;
  maxLength?: number;
  autoFocus?: boolean;
  onRef?: (handle: InputHandle) => void;
  /** Why what was typed can't be taken. */
  error?: string | null;
}

/** More would reach under the keyboard. */
const MOST_IDEAS = 4;

/** A large field for a title, with ideas that match what is being typed. */
export function NorimAutoCompleteTextInput({
  suggestions = [],
  onChangeText,
  onSubmitEditing,
  placeHolder = Ntrans.getT(Ntrans.getAll().i_want_to_dot_dot),
  hint = Ntrans.getT(Ntrans.getAll().start_typing_and_goal),
  maxLength = 50,
  autoFocus = true,
  onRef,
  error,
}: NorimAutoCompleteTextInputProps) {
  const { inkSoft, iconSoft, accent, accentTint, surface, line, cardShadow } = useTheme();
  const input = useInputHandle(undefined, onRef);
  const [isFocused, setFocused] = useState(false);
  const [isOpen, setOpen] = useState(false);
  const isTouched = useRef(false);
  const look = useFieldLook({ isFocused, isWrong: !!error });
  const reasonId = useId();

  const take = (text: string) => {
    input.setText(text);
    onChangeText(text);
  };
  /** A tap on a suggestion may take the focus from the field before it counts as a press. */
  const closeSoon = () => {
    setTimeout(() => {
      if (!isTouched.current && !input.ref.current?.isFocused()) setOpen(false);
    }, 250);
  };
  const letGo = () => {
    isTouched.current = false;
    closeSoon();
  };
  const ideas = isOpen ? matchingSuggestions(suggestions, input.text).slice(0, MOST_IDEAS) : [];

  return (
    <View style={{ width: '100%', gap: 12 }}>
      <View style={{ justifyContent: 'center' }}>
        <TextInput
          {...tellFault(error, reasonId)}
          ref={input.ref}
          aria-label={placeHolder}
          value={input.text}
          onChangeText={(typed) => {
            const text = cleanTextFromEmojis(typed);
            take(text);
            setOpen(text !== '');
          }}
          onFocus={() => setFocused(true)}
          onBlur={() => {
            setFocused(false);
            closeSoon();
          }}
          onSubmitEditing={onSubmitEditing}
          maxLength={maxLength}
          autoCorrect={false}
          autoFocus={autoFocus}
          placeholder={placeHolder}
          placeholderTextColor={inkSoft}
          selectionColor={accent}
          cursorColor={accent}
          keyboardAppearance="dark"
          returnKeyType="next"
          {...enterKey('submit')}
          style={[look, { width: '100%', height: 58, paddingStart: 18, paddingEnd: 66 }]}
        />
        <NorimText
          text={`${input.text.length}/${maxLength}`}
          style={[type('note'), { position: 'absolute', end: 16, color: inkSoft, pointerEvents: 'none' }]}
        />
      </View>
      {error ? <Problem id={reasonId} text={error} /> : null}
      {ideas.length > 0 && (
        <View
          {...(keepFocus as ViewProps)}
          onTouchStart={() => {
            isTouched.current = true;
          }}
          onTouchEnd={letGo}
          onTouchCancel={letGo}
          style={[{ borderRadius: 12, overflow: 'hidden', backgroundColor: surface }, cardShadow]}
        >
          {ideas.map((suggestion, at) => (
            <TouchableButton
              key={suggestion}
              {...keepFocus}
              accessibilityLabel={suggestedTitle(suggestion)}
              onPress={() => {
                take(suggestedTitle(suggestion));
                setOpen(false);
              }}
              hoverStyle={{ backgroundColor: accentTint }}
              style={{
                minHeight: 50,
                flexDirection: 'row',
                alignItems: 'center',
                gap: 14,
                paddingHorizontal: 18,
                paddingVertical: 10,
                borderTopWidth: at && 1,
                borderColor: line,
              }}
            >
              <FeatherIcon name="corner-down-right" size={17} color={iconSoft} />
              <Idea text={suggestedTitle(suggestion)} typed={input.text.trim()} />
            </TouchableButton>
          ))}
        </View>
      )}
      {hint ? (
        <NorimText
          text={hint}
          style={[type('body'), { alignSelf: 'center', maxWidth: 260, textAlign: 'center', color: inkSoft }]}
        />
      ) : null}
    </View>
  );
}

/** What was typed stands out. */
function Idea({ text, typed }: { text: string; typed: string }) {
  const { ink } = useTheme();
  return (
    <Text style={[type('item'), font(), { flex: 1, color: ink }]}>
      {markWords(inSight(text, 2), typed).map((part, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: parts of one text
        <Text key={at} style={part.isFound && font('bold')}>
          {part.text}
        </Text>
      ))}
    </Text>
  );
}
