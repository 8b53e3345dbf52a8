import { BottomHalfModal } from '@/kit/components/modals/BottomHalfModal';
import { Ntrans } from '@/translations/Ntrans';
import { CodeForm, type CodeFormProps, codeWords } from './CodeForm';

interface CodeSheetProps extends CodeFormProps {
  visible: boolean;
  onHide: () => void;
}

/** Asks for the code that was just mailed. */
export function CodeSheet({ visible, onHide, ...form }: CodeSheetProps) {
  return (
    <BottomHalfModal
      visible={visible}
      onHide={onHide}
      title={Ntrans.getT(Ntrans.getAll().verification_Code)}
      description={codeWords().description}
    >
      <CodeForm {...form} />
    </BottomHalfModal>
  );
}
