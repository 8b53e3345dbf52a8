import { useCallback, useEffect, useRef, useState } from 'react';
import type { Page } from '@/data/pages';
import { useGlobal } from '@/store/GlobalContext';
import { PostModel } from '../../models/PostModel';
import type { Feed } from '../../models/postFeed';
import { shownPosts } from '../../models/shownPosts';
import type { PostItem } from '../../records';

interface Reading {
  feed: Feed;
  cursor?: Page<PostItem>['lastDocument'];
  isReading?: boolean;
  isAtEnd?: boolean;
}

/** Posts as far as somebody has scrolled, the newest first. Keep `feed` the same object. */
export function useFeed(feed: Feed) {
  const isOffline = useGlobal((global) => global.isOffline);
  const [posts, setPosts] = useState<readonly PostItem[]>([]);
  const [isLoading, setLoading] = useState(true);
  const [canLoadMore, setCanLoadMore] = useState(true);
  const [isReadingOn, setReadingOn] = useState(false);
  const now = useRef<Reading>({ feed });

  const readOn = useCallback(async (list: Reading) => {
    if (list.isReading || list.isAtEnd) return;
    list.isReading = true;
    const isFirst = !list.cursor;
    setReadingOn(!isFirst);
    const page = await PostModel.readFeed(list.feed, list.cursor);
    // Another list is shown by now.
    if (list !== now.current) return;
    Object.assign(list, { cursor: page.lastDocument, isAtEnd: !page.canLoadMore, isReading: false });
    shownPosts.forget(page.items);
    setPosts((shown) => (isFirst ? page.items : withPage(shown, page.items)));
    setCanLoadMore(page.canLoadMore);
    setLoading(false);
    setReadingOn(false);
  }, []);

  useEffect(() => {
    now.current = { feed };
    setPosts([]);
    setLoading(true);
    void readOn(now.current);
  }, [feed, readOn]);

  /** What is there stays until the newest ones have come. */
  const refresh = useCallback(() => {
    now.current = { feed };
    return readOn(now.current);
  }, [feed, readOn]);

  const wasOffline = useRef(isOffline);
  useEffect(() => {
    if (wasOffline.current && !isOffline) {
      if (now.current.cursor) now.current.isAtEnd = false;
      else void refresh();
    }
    wasOffline.current = isOffline;
  }, [isOffline, refresh]);

  return {
    posts,
    isLoading,
    canLoadMore,
    /** A further page is on its way. */
    isReadingOn,
    loadMore: useCallback(() => void readOn(now.current), [readOn]),
    refresh,
    add: useCallback((post: PostItem) => setPosts((shown) => [post, ...shown]), []),
    remove: useCallback(({ id }: PostItem) => setPosts((shown) => shown.filter((post) => post.id !== id)), []),
  };
}

/** New posts push older ones onto the next page: these come twice. */
function withPage(shown: readonly PostItem[], page: readonly PostItem[]): PostItem[] {
  const known = new Set(shown.map(({ id }) => id));
  return [...shown, ...page.filter(({ id }) => !known.has(id))];
}
