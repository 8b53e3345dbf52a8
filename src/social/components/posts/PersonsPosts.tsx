import { type ReactNode, useMemo } from 'react';
import type { ScreenNavigation } from '@/navigation/go';
import { PostList } from './PostList';

interface PersonsPostsProps {
  userId: string;
  navigation: ScreenNavigation;
  header: ReactNode;
}

/** What one person has written for everybody. */
export function PersonsPosts({ userId, navigation, header }: PersonsPostsProps) {
  const feed = useMemo(() => ({ kind: 'USER', userId }) as const, [userId]);
  return <PostList feed={feed} navigation={navigation} header={header} asksForMore />;
}
