import { FormSwitch } from '@/forms/components/FormSwitch';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { showInAppAlert } from '@/kit/models/showBanner';
import { Ntrans } from '@/translations/Ntrans';
import type { RowProps } from '../editorProps';

export function ReminderRow({ draft, change, isReadOnly }: RowProps) {
  const t = Ntrans.getAll();
  const canRing = draft.hasDueDate || draft.isRecurrent;
  return (
    <FormSection>
      <FormLabel text={Ntrans.getT(t.set_reminder)} />
      <FormSwitch
        value={draft.isAlertMe}
        disabled={isReadOnly}
        gradients={draft.cover ? [draft.cover] : undefined}
        onSwitch={(isAlertMe) => {
          if (!isAlertMe || canRing) return change({ isAlertMe });
          void showInAppAlert(Ntrans.getT(t.Due_date), Ntrans.getT(t.pls_set_due_date_first));
        }}
      />
    </FormSection>
  );
}
