import { go, type ScreenNavigation } from '@/navigation/go';
import type { MessageThreadRecord } from '../../records';

/** Opens what two people have written to each other. */
export function openThread(navigation: ScreenNavigation, thread: MessageThreadRecord): void {
  const { user, ...messageThread } = thread;
  const chattingWithUser = user ? { id: user.id, name: user.name, profilePic: user.profilePic } : undefined;
  go(navigation, 'comments', { threadId: thread.id, messageThread, chattingWithUser });
}
