import { useMemo, useState } from 'react';
import { NorimRearrangeableList } from '@/forms/components/NorimRearrangeableList';
import { showInAppAlert, showInAppNotification } from '@/kit/models/showBanner';
import { showGlobalConfirm } from '@/kit/models/showGlobalConfirm';
import { report } from '@/report';
import { store } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';
import { GoalModel } from '../models/GoalModel';
import { byRank } from '../rules/byRank';

/** Puts the folders into the order that all their members see. */
export function ArrangeFolders({ onClose }: { onClose: () => void }) {
  const [isSaving, setSaving] = useState(false);
  const folders = useMemo(() => byRank(store.get().goals).map(({ id, title }) => ({ id, title })), []);
  const t = Ntrans.getAll();

  const save = async (order: { id: string; index: number }[]) => {
    setSaving(true);
    try {
      await GoalModel.arrangeFolders(order);
      const places = new Map(order.map(({ id, index }) => [id, index]));
      // With what has changed in them since.
      store.setGoals(byRank(store.get().goals.map((goal) => ({ ...goal, rank: places.get(goal.id) ?? goal.rank }))));
      void showInAppNotification(Ntrans.getT(t.success), Ntrans.getT(t.changed_were_saved));
      onClose();
    } catch (error) {
      report(error, 'arranging folders');
      void showInAppAlert(Ntrans.getT(t.changes_not_saved), Ntrans.getT(t.error_occurred_try_again));
      setSaving(false);
    }
  };
  return (
    <NorimRearrangeableList
      isVisible
      title={Ntrans.getT(isSaving ? t.loading : t.rearrange_boards)}
      items={folders}
      isLoading={isSaving}
      onCancel={onClose}
      onOk={(order) => {
        if (!order.length) return onClose();
        showGlobalConfirm({ message: Ntrans.getT(t.proceed_with_changes), onOk: () => void save(order) });
      }}
    />
  );
}
