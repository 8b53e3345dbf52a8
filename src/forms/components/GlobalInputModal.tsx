import { useId } from 'react';
import { TextInput, View } from 'react-native';
import { BottomHalfModal } from '@/kit/components/modals/BottomHalfModal';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { Problem } from '@/kit/components/Problem';
import { useTheme } from '@/kit/components/theme';
import { useColumnWidth } from '@/kit/components/useColumnWidth';
import { Ntrans } from '@/translations/Ntrans';
import { plainNumber } from '../rules/plainNumber';
import { tellFault, useFieldLook } from './fieldLook';
import { useDraft } from './useDraft';
import { useFault } from './useFault';

interface GlobalInputModalProps {
  show?: boolean;
  title?: string;
  /** In the field each time the sheet is shown. */
  currentText?: string | number | null;
  multiline?: boolean;
  limit?: number;
  isNumeric?: boolean;
  /** Why a text can't be taken; null if it can. */
  faultOf?: (text: string) => string | null;
  dontShowCancel?: boolean;
  cancelButtonTitle?: string;
  okButtonTitle?: string;
  onCancel?: () => void;
  /** Told before `onConfirm`, with the same text. */
  getInputText?: (text: string) => void;
  onConfirm?: (text: string) => void;
}

/** Many phones offer a comma, and numbers are stored and compared with a point. */
const numberIn = (typed: string): string => plainNumber(typed).replace(/[^\d.-]|(?!^)-/g, '');

/** Asks for one text. The caller closes the sheet. */
export function GlobalInputModal({
  show = false,
  title = '',
  currentText,
  multiline = false,
  limit = 5000,
  isNumeric = false,
  faultOf,
  dontShowCancel = false,
  cancelButtonTitle,
  okButtonTitle,
  onCancel,
  getInputText,
  onConfirm,
}: GlobalInputModalProps) {
  const t = Ntrans.getAll();
  const { accent, quiet } = useTheme();
  const columnWidth = useColumnWidth();
  const [text, setText] = useDraft(show, currentText ? `${currentText}` : '');

  const fault = useFault((show && faultOf?.(text)) || null);
  const look = useFieldLook({ isFocused: true, isWrong: !!fault.error });
  const reasonId = useId();

  const confirm = () => {
    if (fault.stops()) return;
    getInputText?.(text);
    onConfirm?.(text);
  };

  return (
    <BottomHalfModal visible={show} title={title} onHide={onCancel}>
      <View style={{ width: '100%', maxWidth: columnWidth, alignSelf: 'center', padding: 4 }}>
        <TextInput
          ref={fault.field}
          {...tellFault(fault.error, reasonId)}
          aria-label={title}
          value={text}
          onChangeText={(typed) => setText(isNumeric ? numberIn(typed) : typed)}
          autoFocus
          multiline={multiline}
          maxLength={limit}
          keyboardType={isNumeric ? 'decimal-pad' : 'default'}
          keyboardAppearance="dark"
          selectionColor={accent}
          returnKeyType={multiline ? undefined : 'done'}
          onSubmitEditing={multiline ? undefined : confirm}
          style={[
            { width: '100%', height: multiline ? 200 : 56, paddingHorizontal: 16, paddingVertical: multiline ? 14 : 0 },
            { textAlignVertical: multiline ? 'top' : 'center' },
            look,
          ]}
        />
        {fault.error ? <Problem id={reasonId} text={fault.error} /> : null}
        <View style={{ flexDirection: 'row', justifyContent: 'center', gap: 12, marginTop: 24 }}>
          {!dontShowCancel && (
            <NorimOfficialButton
              top={0}
              color={quiet}
              text={cancelButtonTitle ?? Ntrans.getT(t.cancel)}
              onPress={onCancel}
            />
          )}
          <NorimOfficialButton top={0} text={okButtonTitle || Ntrans.getT(t.ok)} onPress={confirm} />
        </View>
      </View>
    </BottomHalfModal>
  );
}
