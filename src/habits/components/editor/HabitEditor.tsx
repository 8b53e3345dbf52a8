import { useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { LoadingView } from '@/kit/components/loadingViews';
import { Sheet } from '@/kit/components/modals/Sheet';
import { useClosing } from '@/kit/components/useClosing';
import { useSettings } from '@/store/settings';
import { Ntrans } from '@/translations/Ntrans';
import type { RoutineDraftItem, RoutineRecord } from '../../records';
import { HabitForm, type HabitFormHandle, type HabitFormProps } from './HabitForm';

interface HabitEditorProps extends Pick<HabitFormProps, 'habit' | 'folder' | 'templateId' | 'hidesLibrary'> {
  isVisible: boolean;
  liesOverScreens?: boolean;
  title?: string;
  onClose: () => void;
  onSaved?: (habit: RoutineRecord) => void;
  /** Gets the content in place of it being saved. */
  onCollect?: (content: RoutineDraftItem) => void;
}

/** The rows in a sheet of their own. */
export function HabitEditor(props: HabitEditorProps) {
  const { isVisible, liesOverScreens, title, habit, onClose, onSaved, onCollect, ...rows } = props;
  const form = useRef<HabitFormHandle>(null);
  const { colors } = useSettings();
  const [color, setColor] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  const t = Ntrans.getAll();

  const close = useClosing({
    isOpen: isVisible,
    hasUnsavedWords: () => !!form.current?.hasUnsavedWords(),
    onClose,
    liesOverScreens,
  });
  const save = () => {
    if (!onCollect) return form.current?.onSaveItem();
    const content = form.current?.isComplete() ? form.current.collect() : null;
    if (content) onCollect(content);
  };
  return (
    <Sheet
      size="tall"
      visible={isVisible}
      title={title ?? Ntrans.getT(habit?.id ? t.edit_routine : t.new_routine)}
      // A phone's sheet tells once more when it has gone.
      onHide={() => isVisible && close()}
      saveTitle={Ntrans.getT(t.save)}
      onSave={isSaving ? undefined : save}
      saveColor={color ?? habit?.bgColors?.[0] ?? colors[0]}
    >
      {isSaving && <LoadingView />}
      <ScrollView
        style={{ width: '100%' }}
        contentContainerStyle={{ paddingBottom: 80, width: '100%', maxWidth: 600, alignSelf: 'center' }}
        keyboardShouldPersistTaps="handled"
      >
        <HabitForm {...rows} ref={form} habit={habit} onColor={setColor} onSaving={setSaving} onSaved={onSaved} />
      </ScrollView>
    </Sheet>
  );
}
