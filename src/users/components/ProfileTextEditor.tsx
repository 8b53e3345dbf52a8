import { useId, useState } from 'react';
import { TextInput, View } from 'react-native';
import { tellFault } from '@/forms/components/fieldLook';
import { useDraft } from '@/forms/components/useDraft';
import { enterKey } from '@/kit/components/enterKey';
import { fromTheStart } from '@/kit/components/leftToRight';
import { Sheet } from '@/kit/components/modals/Sheet';
import { Problem } from '@/kit/components/Problem';
import { font, useTheme } from '@/kit/components/theme';
import { useClosing } from '@/kit/components/useClosing';
import { Ntrans } from '@/translations/Ntrans';

interface ProfileTextEditorProps {
  isVisible: boolean;
  title: string;
  placeholder: string;
  text?: string;
  maxLength: number;
  height: number;
  /** What the browser may fill in. */
  autoComplete?: 'name';
  /** An empty text isn't saved. */
  isRequired?: boolean;
  onSave: (text: string) => void;
  onHide: () => void;
}

/** Large words on an empty sheet. */
export function ProfileTextEditor(props: ProfileTextEditorProps) {
  const {
    isVisible,
    title,
    placeholder,
    text = '',
    maxLength,
    height,
    autoComplete,
    isRequired,
    onSave,
    onHide,
  } = props;
  const [isRefused, setIsRefused] = useState(false);
  const reasonId = useId();
  const [draft, setDraft] = useDraft(isVisible, text);
  const [opened] = useDraft(isVisible, text);
  const close = useClosing({
    isOpen: isVisible,
    hasUnsavedWords: () => draft.trim() !== opened.trim(),
    onClose: onHide,
  });
  const { ink, inkSoft, accent } = useTheme();
  const error = isRefused && !draft.trim() ? Ntrans.getT(Ntrans.getAll().required) : null;
  const save = () => {
    const isMissing = !!isRequired && !draft.trim();
    setIsRefused(isMissing);
    if (!isMissing) onSave(draft);
  };
  return (
    <Sheet
      size="tall"
      visible={isVisible}
      title={title}
      saveTitle={Ntrans.getT(Ntrans.getAll().save)}
      onSave={save}
      onHide={close}
    >
      <TextInput
        {...tellFault(error, reasonId)}
        aria-label={title}
        autoComplete={autoComplete}
        value={draft}
        onChangeText={setDraft}
        placeholder={placeholder}
        placeholderTextColor={inkSoft}
        selectionColor={accent}
        keyboardAppearance="dark"
        maxLength={maxLength}
        autoFocus
        multiline
        {...enterKey('blurAndSubmit')}
        returnKeyType="done"
        style={[
          font(),
          fromTheStart(),
          { width: '90%', height, padding: 12, fontSize: 30, lineHeight: 38, color: ink, textAlignVertical: 'top' },
          { outlineStyle: 'none' } as object,
        ]}
      />
      {error && (
        <View style={{ width: '90%', paddingHorizontal: 12 }}>
          <Problem id={reasonId} text={error} />
        </View>
      )}
    </Sheet>
  );
}
