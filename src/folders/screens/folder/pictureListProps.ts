import type { ReactElement, ReactNode } from 'react';
import type { PictureItem } from '../../records';

export interface PictureListProps {
  pictures: readonly PictureItem[];
  columns: number;
  tileWidth: number;
  renderPicture: (picture: PictureItem) => ReactNode;
  header: ReactElement | null;
  empty: ReactElement;
  onEndReached: () => void;
}
