import { useMemo } from 'react';
import { useWindowDimensions, View } from 'react-native';
import type { GoalRecord } from '@/folders/records';
import { Overlay } from '@/kit/components/modals/Overlay';
import { floatingShadow, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import { ChatView } from './ChatView';

interface FolderChatPanelProps {
  folder: Pick<GoalRecord, 'id' | 'title'>;
  isVisible: boolean;
  onHide: () => void;
}

const WIDTH = 400;

/** What a folder's members say to each other, in the browser, beside what they talk about. */
export function FolderChatPanel({ folder: { id, title }, isVisible, onHide }: FolderChatPanelProps) {
  const { surface } = useTheme();
  const { width, height } = useWindowDimensions();
  const conversation = useMemo(() => ({ kind: 'folder', folder: { id, title } }) as const, [id, title]);
  return (
    <Overlay
      visible={isVisible}
      from="right"
      isClear
      label={Ntrans.getT(Ntrans.getAll().board_chat_area)}
      onTouchOutside={onHide}
      onHardwareBackPress={onHide}
    >
      <View
        style={[
          { alignSelf: 'flex-end', width: width < 600 ? width : WIDTH, height, backgroundColor: surface },
          floatingShadow,
        ]}
      >
        <ChatView conversation={conversation} onClose={onHide} />
      </View>
    </Overlay>
  );
}
