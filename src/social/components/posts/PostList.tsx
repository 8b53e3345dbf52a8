import { type ReactNode, useCallback, useMemo } from 'react';
import { ReadingList } from '@/kit/components/readingList/ReadingList';
import type { ScreenNavigation } from '@/navigation/go';
import { useGlobal } from '@/store/GlobalContext';
import { Ntrans } from '@/translations/Ntrans';
import type { PostItem } from '../../records';
import { PostCard } from './PostCard';
import type { useFeed } from './useFeed';

const t = Ntrans.getAll();
const keyOf = ({ id }: PostItem) => id;

interface PostListProps {
  list: ReturnType<typeof useFeed>;
  navigation: ScreenNavigation;
  /** Of the list: with another one it begins at the top. */
  topic?: string;
  header?: ReactNode;
}

export function PostList({ list, navigation, topic, header }: PostListProps) {
  const isOffline = useGlobal((global) => global.isOffline);
  const { posts, remove } = list;
  const sections = useMemo(() => [{ rows: posts }], [posts]);
  const renderRow = useCallback(
    (post: PostItem) => <PostCard post={post} navigation={navigation} onDeleted={remove} />,
    [navigation, remove],
  );
  return (
    <ReadingList
      sections={sections}
      keyOf={keyOf}
      renderRow={renderRow}
      isLoading={list.isLoading && !isOffline}
      empty={Ntrans.getT(isOffline ? t.unavailable_offline_mode : t.community_is_empty)}
      onRefresh={list.refresh}
      onEndReached={list.loadMore}
      header={header}
      topic={topic}
      gap={18}
      roomBelow={100}
    />
  );
}
