import { type RefObject, useRef } from 'react';
import { Sheet } from '@/kit/components/modals/Sheet';
import { useLossWarning } from '@/kit/components/useLossWarning';
import { askBeforeClosing } from '@/kit/models/askBeforeClosing';
import type { ParamsOf } from '@/navigation/go';
import type { ItemEditorHandle } from '@/tasks/components/editor/editorProps';
import { Ntrans } from '@/translations/Ntrans';
import { AddMenu } from './AddMenu';
import { ITEM_KINDS } from './itemKinds';

interface AddSheetProps {
  visible: boolean;
  opening: Partial<ParamsOf<'add'>>;
  onClose: () => void;
  /** On phones the sheet has left. */
  onGone?: () => void;
  editor?: RefObject<ItemEditorHandle | null>;
}

/** The add menu over whatever is open. It doesn't throw words away without asking. */
export function AddSheet({ visible, opening, onClose, onGone, ...props }: AddSheetProps) {
  const own = useRef<ItemEditorHandle>(null);
  const editor = props.editor ?? own;
  useLossWarning(() => editor.current?.hasUnsavedWords() ?? false);
  const t = Ntrans.getAll();
  const kind = ITEM_KINDS[opening.selectedCat?.id ?? 'TASK'].name;
  const close = () => {
    if (!visible) return onGone?.();
    const wouldLoseWords = editor.current?.hasUnsavedWords() ?? false;
    askBeforeClosing(wouldLoseWords, () => {
      if (wouldLoseWords) editor.current?.giveUp?.();
      onClose();
    });
  };
  return (
    <Sheet
      size="wide"
      hasOwnScroll
      title={Ntrans.getT(opening.item ? (opening.isEditMode ? t.edit : kind) : t.add_new)}
      hidesTitle
      visible={visible}
      onHide={close}
      hidesCloseButton
      padding={0}
      style={{ paddingTop: 0 }}
      paddingBottom={0}
    >
      <AddMenu {...opening} editor={editor} onClose={close} />
    </Sheet>
  );
}
