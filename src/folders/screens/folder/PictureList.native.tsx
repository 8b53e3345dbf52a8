import { FlashList } from '@shopify/flash-list';
import { useCallback } from 'react';
import type { PictureItem } from '../../records';
import type { PictureListProps } from './pictureListProps';

/** Only pictures near the view exist. Screen readers go by where they stand. */
export function PictureList({ pictures, columns, renderPicture, header, empty, onEndReached }: PictureListProps) {
  const renderItem = useCallback(({ item }: { item: PictureItem }) => <>{renderPicture(item)}</>, [renderPicture]);
  return (
    <FlashList
      masonry
      optimizeItemArrangement
      numColumns={columns}
      data={pictures}
      keyExtractor={({ id }) => id}
      renderItem={renderItem}
      onEndReached={onEndReached}
      onEndReachedThreshold={0.5}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={{ paddingBottom: 50 }}
      ListHeaderComponent={header}
      ListEmptyComponent={empty}
    />
  );
}
