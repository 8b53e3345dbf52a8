import { FlashList } from '@shopify/flash-list';
import { useCallback } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { useTheme } from '@/kit/components/theme';
import { StoredMedia } from '@/media/components/StoredMedia';

/** `?pictures=<address with {n}>&count=200`: many pictures below each other, as posts show them. */
export function PicturesGallery() {
  const window = useWindowDimensions();
  const width = Math.min(window.width - 36, 600);
  const query = new URLSearchParams(globalThis.location.search);
  const address = query.get('pictures') ?? '';
  const pictures = Array.from({ length: Number(query.get('count')) }, (_, n) =>
    address.replace('{n}', String(n).padStart(4, '0')),
  );

  const renderPicture = useCallback(
    ({ item }: { item: string }) => (
      <View style={{ paddingVertical: 10 }}>
        <StoredMedia isFillHeight calculateHeight item={{ imageUrl: item }} width={width} />
      </View>
    ),
    [width],
  );
  return (
    <FlashList
      data={pictures}
      keyExtractor={(item) => item}
      renderItem={renderPicture}
      style={{ flex: 1, backgroundColor: useTheme().ground }}
    />
  );
}
