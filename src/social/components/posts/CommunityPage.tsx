import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FilterTabs } from '@/forms/components/FilterTabs';
import { useTheme } from '@/kit/components/theme';
import { convertHexToRgbA } from '@/kit/rules/colors';
import type { ScreenNavigation } from '@/navigation/go';
import { reported } from '@/report';
import { useGlobal } from '@/store/GlobalContext';
import { useSettings } from '@/store/settings';
import { PostModel } from '../../models/PostModel';
import type { Feed } from '../../models/postFeed';
import type { CommunityCategoryRecord, PostItem } from '../../records';
import { useRoomBesideTitle } from '../useRoomBesideTitle';
import { NewPostButton } from './NewPostButton';
import { PostList } from './PostList';

interface CommunityPageProps {
  navigation: ScreenNavigation;
  /** The person has just written it. */
  written?: PostItem;
  onWrite: () => void;
}

/** What people write for everybody. */
export function CommunityPage({ navigation, written, onWrite }: CommunityPageProps) {
  const [categories, setCategories] = useState<CommunityCategoryRecord[]>([]);
  const [categoryId, setCategoryId] = useState<string | null>(null);
  const feed = useMemo<Feed>(() => (categoryId ? { kind: 'CATEGORY', categoryId } : { kind: 'ALL' }), [categoryId]);
  const isOffline = useGlobal((global) => global.isOffline);
  const { wallpaper } = useSettings();
  const { surface } = useTheme();
  const hasActionAbove = useRoomBesideTitle();
  useEffect(() => {
    if (isOffline) return;
    PostModel.readPostCategories().then(setCategories, reported('reading the categories of posts'));
  }, [isOffline]);
  const [ownId, setOwnId] = useState('');
  const show = useEffectEvent((post: PostItem) => {
    setOwnId(post.id);
    // Among all it comes with the others.
    if (categoryId && post.categoryId !== categoryId) setCategoryId(null);
  });
  useEffect(() => {
    if (written) show(written);
  }, [written]);
  return (
    <View style={{ flex: 1 }}>
      {categories.length > 0 && (
        <FilterTabs
          isFirstButtonAll
          ignoreSelectionColor
          isShortPill
          scrollToIndex
          isWrapped={hasActionAbove}
          categories={categories}
          selectedCategory={categories.find(({ id }) => id === categoryId)}
          // The first pill stands for all, whatever its category is.
          onSelectCategory={({ id }, index) => setCategoryId(index ? id : null)}
          inset={wallpaper ? 5 : 18}
          style={[
            { flexGrow: 0, alignItems: 'flex-start', marginTop: -8, marginBottom: 12, paddingHorizontal: 0 },
            !!wallpaper && [styles.overWallpaper, { backgroundColor: convertHexToRgbA(surface, 0.7) }],
          ]}
        />
      )}
      <PostList feed={feed} navigation={navigation} topic={`${categoryId} ${ownId}`} />
      {!hasActionAbove && <NewPostButton onPress={onWrite} />}
    </View>
  );
}

const styles = StyleSheet.create({
  overWallpaper: { marginHorizontal: 18, borderRadius: 25, overflow: 'hidden' },
});
