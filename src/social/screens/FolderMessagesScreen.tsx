import { useMemo } from 'react';
import { go, type ScreenProps } from '@/navigation/go';
import { usePlace, useTabName } from '@/navigation/usePlace';
import { useGlobal } from '@/store/GlobalContext';
import { labelled } from '@/translations/labelled';
import { Ntrans } from '@/translations/Ntrans';
import { ChatPage } from '../components/chat/ChatPage';
import { ChatView } from '../components/chat/ChatView';

/** What a folder's members say to each other. */
export function FolderMessagesScreen({ navigation }: ScreenProps) {
  const { id = '', goal } = usePlace('folderMessages');
  const known = useGlobal(({ goals }) => goals.find((folder) => folder.id === id));
  const title = goal?.title ?? known?.title;
  useTabName(title && labelled(Ntrans.getAll().comments, title));
  const conversation = useMemo(() => ({ kind: 'folder', folder: { id, title } }) as const, [id, title]);
  const close = () => {
    if (navigation.canGoBack()) navigation.goBack();
    else go(navigation, 'folder', { id });
  };
  return (
    <ChatPage label={Ntrans.getT(Ntrans.getAll().board_chat_area)} onClose={close}>
      <ChatView conversation={conversation} onClose={close} />
    </ChatPage>
  );
}
