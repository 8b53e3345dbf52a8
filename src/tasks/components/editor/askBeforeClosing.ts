import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { Ntrans } from '@/translations/Ntrans';
import type { ItemEditorHandle } from './editorProps';

/** Nobody's words are thrown away without a question. */
export function askBeforeClosing(editor: Pick<ItemEditorHandle, 'hasUnsavedWords'> | null, close: () => void): void {
  if (!editor?.hasUnsavedWords()) {
    close();
    return;
  }
  const t = Ntrans.getAll();
  showGlobalConfirm({
    title: Ntrans.getT(t.changes_not_saved),
    message: Ntrans.getT(t.action_cannt_be_undone_sure),
    okTitle: Ntrans.getT(t.close),
    onOk: close,
  });
}
