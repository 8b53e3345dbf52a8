import { TextInput } from 'react-native';
import { useDraft } from '@/forms/components/useDraft';
import { ContainerModal } from '@/kit/components/modals/ContainerModal';
import { font, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';

interface ProfileTextEditorProps {
  isVisible: boolean;
  title: string;
  placeholder: string;
  text?: string;
  maxLength: number;
  height: number;
  onSave: (text: string) => void;
  onHide: () => void;
}

/** Large words on an empty sheet. Closing forgets what was typed. */
export function ProfileTextEditor(props: ProfileTextEditorProps) {
  const { isVisible, title, placeholder, text = '', maxLength, height, onSave, onHide } = props;
  const [draft, setDraft] = useDraft(isVisible, text);
  const { ink, inkSoft, accent } = useTheme();
  return (
    <ContainerModal
      isVisible={isVisible}
      title={title}
      rightButtonTitle={Ntrans.getT(Ntrans.getAll().save)}
      rightButtonAction={() => onSave(draft)}
      onHide={onHide}
      showInitialLoading={false}
      avoidKeyboard
    >
      <TextInput
        aria-label={title}
        value={draft}
        onChangeText={setDraft}
        placeholder={placeholder}
        placeholderTextColor={inkSoft}
        selectionColor={accent}
        keyboardAppearance="dark"
        maxLength={maxLength}
        autoFocus
        multiline
        submitBehavior="blurAndSubmit"
        returnKeyType="done"
        style={[
          font(),
          { width: '90%', height, padding: 12, fontSize: 30, lineHeight: 38, color: ink, textAlignVertical: 'top' },
          { outlineStyle: 'none' } as object,
        ]}
      />
    </ContainerModal>
  );
}
