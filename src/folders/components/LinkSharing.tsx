import { FormButton } from '@/forms/components/FormButton';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { Ntrans } from '@/translations/Ntrans';
import { GoalModel } from '../models/GoalModel';
import type { GoalRecord } from '../records';

const t = Ntrans.getAll();

interface LinkSharingProps {
  folder: GoalRecord;
  /** Shows the change on the page. Missing for those who can't end it. */
  save?: (fields: Partial<GoalRecord>, saving: Promise<boolean>) => Promise<boolean>;
}

/** Says that others come in by the link while they do, and lets the owner end it. */
export function LinkSharing({ folder, save }: LinkSharingProps) {
  if (!folder.isSharedByLink) return null;
  const stop = () => void save?.({ isSharedByLink: false }, GoalModel.stopSharing(folder));
  const text = Ntrans.getT(t.stop_sharing);
  return (
    <FormSection>
      <FormLabel text={Ntrans.getT(t.anyone_with_link)} />
      {save && <FormButton text={text} accessibilityLabel={text} onPress={stop} />}
    </FormSection>
  );
}
