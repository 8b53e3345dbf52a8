import { useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { forOnePerson } from '@/data/forOnePerson';
import { LoadingView } from '@/kit/components/loadingViews';
import { Settled } from '@/kit/components/modals/Settled';
import { Sheet } from '@/kit/components/modals/Sheet';
import { useClosing } from '@/kit/components/useClosing';
import { useLossWarning } from '@/kit/components/useLossWarning';
import { showInAppAlert } from '@/kit/models/showBanner';
import { PhotoPicker, type PhotoPickerHandle } from '@/media/components/photoPicker/PhotoPicker';
import { picturesOf } from '@/media/rules/picks';
import { report, reported } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import { VisionBoardModel } from '../../models/VisionBoardModel';
import type { FolderPageProps } from './folderPage';

interface AddPicturesProps extends FolderPageProps {
  visible: boolean;
  onHide: () => void;
}

/** Gathers pictures and pins them to the folder's board in one go. */
export function AddPictures({ page, visible, onHide }: AddPicturesProps) {
  const picker = useRef<PhotoPickerHandle>(null);
  const [count, setCount] = useState(0);
  const [isSaving, setSaving] = useState(false);
  const { folder, show } = page;
  const t = Ntrans.getAll();

  const close = useClosing({
    isOpen: visible,
    hasUnsavedWords: () => count > 0 && !isSaving,
    onClose: onHide,
  });
  useLossWarning(() => isSaving);

  const save = async () => {
    if (!picker.current) return onHide();
    setSaving(true);
    // Waits for what is still on its way.
    const storing = forOnePerson(picker.current.downloadAllLocalAssets());
    const picks = await storing.catch(reported('storing pictures', null));
    if (!picks) {
      // They are still there, to be saved again.
      setSaving(false);
      void showInAppAlert(Ntrans.getT(t.error), Ntrans.getT(t.error_occurred_try_again));
      return;
    }
    try {
      const picked = picturesOf(picks);
      const added = await VisionBoardModel.addPictures(folder, picked);
      if (added.length) show({ totalImages: (folder.totalImages ?? 0) + added.length });
      if (added.length < picked.length) throw new Error('Not all pictures were stored');
    } catch (error) {
      report(error, 'adding pictures');
      void showInAppAlert(Ntrans.getT(t.error), Ntrans.getT(t.error_occurred_try_again));
    }
    setSaving(false);
    onHide();
  };
  return (
    <Sheet
      size="tall"
      visible={visible}
      onHide={close}
      onShow={() => setCount(0)}
      title={Ntrans.getT(t.add)}
      saveTitle={Ntrans.getT(t.save)}
      onSave={isSaving ? undefined : () => void save()}
    >
      {isSaving && <LoadingView />}
      <Settled>
        <ScrollView style={{ width: '100%' }} keyboardShouldPersistTaps="handled">
          <PhotoPicker ref={picker} waitsOffline setSelectedBackground={(picks) => setCount(picks.length)} />
        </ScrollView>
      </Settled>
    </Sheet>
  );
}
