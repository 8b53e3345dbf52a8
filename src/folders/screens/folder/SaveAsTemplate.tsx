import { NorimTextField } from '@/forms/components/NorimTextField';
import { useDraft } from '@/forms/components/useDraft';
import { Sheet } from '@/kit/components/modals/Sheet';
import { useClosing } from '@/kit/components/useClosing';
import { showInAppAlert } from '@/kit/models/showBanner';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { KanbanModel } from '@/projects/models/KanbanModel';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import type { GoalRecord } from '../../records';

const t = Ntrans.getAll();

interface SaveAsTemplateProps {
  folder: GoalRecord;
  visible: boolean;
  onHide: () => void;
  onSaving: (saving: Promise<unknown>) => void;
}

/** Publishes the folder, with its tasks, for everybody to begin from. */
export function SaveAsTemplate({ folder, visible, onHide, onSaving }: SaveAsTemplateProps) {
  const [description, setDescription] = useDraft(visible, folder.description ?? '');
  const [opened] = useDraft(visible, folder.description ?? '');
  const close = useClosing({
    isOpen: visible,
    hasUnsavedWords: () => description.trim() !== opened.trim(),
    onClose: onHide,
  });
  const save = async () => {
    try {
      await KanbanModel.saveBoardAsTemplate(folder.id, description);
      void showInAppAlert(Ntrans.getT(t.saved), Ntrans.getT(t.thanks_for_contributing));
    } catch (error) {
      report(error, 'saving a template');
      void showInAppAlert(Ntrans.getT(t.changes_not_saved), Ntrans.getT(t.error_occurred_try_again));
    }
  };
  const ask = () =>
    showGlobalConfirm({
      message: Ntrans.getT(t.sure_to_save_board_as_community_template),
      onOk() {
        onHide();
        onSaving(save());
      },
    });
  return (
    <Sheet
      visible={visible}
      onHide={close}
      title={Ntrans.getT(t.save_as_template)}
      description={Ntrans.getT(t.add_template_desc)}
      okTitle={Ntrans.getT(t.ok)}
      onOk={ask}
    >
      <NorimTextField
        multiline
        value={description}
        onChangeText={setDescription}
        placeholder={Ntrans.getT(t.template_desc)}
        _style={{ height: 200 }}
      />
    </Sheet>
  );
}
