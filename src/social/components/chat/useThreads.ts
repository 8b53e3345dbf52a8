import { useEffect, useMemo, useRef, useState } from 'react';
import { useGlobal } from '@/store/GlobalContext';
import { MessageModel } from '../../models/MessageModel';
import type { FollowedPages, Pages } from '../../models/messagePages';
import type { MessageThreadRecord } from '../../records';

const NONE: Pages<MessageThreadRecord> = { rows: [], isLoading: true, canLoadMore: false, hasFailed: false };

export interface Threads extends Pages<MessageThreadRecord> {
  /** How many of those shown. */
  unread: number;
  loadMore: () => void;
  retry: () => void;
}

/** The signed-in person's conversations with others, as they are now. */
export function useThreads(): Threads {
  const me = useGlobal(({ currentUser }) => currentUser.id);
  const [pages, setPages] = useState(NONE);
  const followed = useRef<FollowedPages>(undefined);
  useEffect(() => {
    if (!me) return;
    followed.current = MessageModel.followThreads(setPages);
    return () => {
      followed.current?.stop();
      setPages(NONE);
    };
  }, [me]);
  return useMemo(
    () => ({
      ...pages,
      unread: pages.rows.filter((thread) => isUnread(thread, me)).length,
      loadMore: () => void followed.current?.loadMore(),
      retry: () => followed.current?.retry(),
    }),
    [pages, me],
  );
}

export const isUnread = ({ usersWithUnreadMessages }: MessageThreadRecord, me: string): boolean =>
  !!usersWithUnreadMessages?.includes(me);
