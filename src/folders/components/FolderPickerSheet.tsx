import { useWindowDimensions, View } from 'react-native';
import { Sheet } from '@/kit/components/modals/Sheet';
import { Ntrans } from '@/translations/Ntrans';
import type { GoalRecord } from '../records';
import { FolderPicker } from './FolderPicker';

interface FolderPickerSheetProps {
  isVisible: boolean;
  chosenId?: string;
  onChoose: (folder: GoalRecord) => void;
  onHide: () => void;
}

/** Asks into which folder a task, a note or a habit goes. */
export function FolderPickerSheet({ isVisible, chosenId, onChoose, onHide }: FolderPickerSheetProps) {
  const { height } = useWindowDimensions();
  return (
    <Sheet
      hasOwnScroll
      paddingBottom={0}
      visible={isVisible}
      title={Ntrans.getT(Ntrans.getAll().select_a_board_to_save_to)}
      onHide={onHide}
    >
      <View style={{ height: height * 0.5, flexShrink: 1 }}>
        <FolderPicker
          isForItems
          chosenId={chosenId}
          onChoose={(folder) => {
            onHide();
            onChoose(folder);
          }}
        />
      </View>
    </Sheet>
  );
}
