import { useId } from 'react';
import { TextInput, View } from 'react-native';
import { Sheet } from '@/kit/components/modals/Sheet';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { Problem } from '@/kit/components/Problem';
import { useTheme } from '@/kit/components/theme';
import { useClosing } from '@/kit/components/useClosing';
import { useColumnWidth } from '@/kit/components/useColumnWidth';
import { Ntrans } from '@/translations/Ntrans';
import { fitsField } from '../rules/fitsField';
import { plainNumber } from '../rules/plainNumber';
import { FullField } from './FullField';
import { tellFault, useFieldLook } from './fieldLook';
import { useDraft } from './useDraft';
import { useFault } from './useFault';
import { asNote, useKeptWords } from './useKeptWords';

interface TextSheetProps {
  visible?: boolean;
  title?: string;
  /** In the field each time the sheet is shown. */
  currentText?: string | number | null;
  multiline?: boolean;
  limit?: number;
  isNumeric?: boolean;
  /** Why a text can't be taken; null if it can. */
  faultOf?: (text: string) => string | null;
  okTitle?: string;
  onCancel?: () => void;
  onConfirm?: (text: string) => void;
}

/** Many phones offer a comma, and numbers are stored and compared with a point. */
const numberIn = (typed: string): string => plainNumber(typed).replace(/[^\d.-]|(?!^)-/g, '');

/** Asks for one text. The caller closes the sheet. */
export function TextSheet({
  visible = false,
  title = '',
  currentText,
  multiline = false,
  limit = 5000,
  isNumeric = false,
  faultOf,
  okTitle,
  onCancel,
  onConfirm,
}: TextSheetProps) {
  const t = Ntrans.getAll();
  const { accent, quiet } = useTheme();
  const columnWidth = useColumnWidth();
  const start = currentText ? `${currentText}` : '';
  const [text, setText] = useDraft(visible, start);
  const [opened] = useDraft(visible, start);
  // A single line is soon written again.
  const hasUnsavedWords = () => multiline && text.trim() !== opened.trim();
  const close = useClosing({ isOpen: visible, hasUnsavedWords, onClose: onCancel });
  useKeptWords(() => (visible && hasUnsavedWords() ? asNote(text) : null));

  const fault = useFault((visible && faultOf?.(text)) || null);
  const look = useFieldLook({ isFocused: true, isWrong: !!fault.error });
  const reasonId = useId();

  const confirm = () => {
    if (fault.stops()) return;
    onConfirm?.(text);
  };

  return (
    <Sheet visible={visible} title={title} onHide={close}>
      <View style={{ width: '100%', maxWidth: columnWidth, alignSelf: 'center', padding: 4 }}>
        {text === opened && !fitsField(text) ? (
          <NorimText text={text} props={{ numberOfLines: 8 }} />
        ) : (
          <TextInput
            ref={fault.field}
            {...tellFault(fault.error, reasonId)}
            aria-label={title}
            value={text}
            onChangeText={(typed) => setText(isNumeric ? numberIn(typed) : typed)}
            autoFocus
            multiline={multiline}
            // Android would cut off what is longer already.
            maxLength={Math.max(limit, text.length)}
            keyboardType={isNumeric ? 'decimal-pad' : 'default'}
            keyboardAppearance="dark"
            selectionColor={accent}
            returnKeyType={multiline ? undefined : 'done'}
            onSubmitEditing={multiline ? undefined : confirm}
            style={[
              {
                width: '100%',
                height: multiline ? 200 : 56,
                paddingHorizontal: 16,
                paddingVertical: multiline ? 14 : 0,
              },
              { textAlignVertical: multiline ? 'top' : 'center' },
              look,
            ]}
          />
        )}
        {fault.error ? <Problem id={reasonId} text={fault.error} /> : null}
        {multiline && <FullField text={text} limit={limit} />}
        <View style={{ flexDirection: 'row', justifyContent: 'center', gap: 12, marginTop: 24 }}>
          <NorimOfficialButton top={0} color={quiet} text={Ntrans.getT(t.cancel)} onPress={onCancel} />
          <NorimOfficialButton top={0} text={okTitle || Ntrans.getT(t.ok)} onPress={confirm} />
        </View>
      </View>
    </Sheet>
  );
}
