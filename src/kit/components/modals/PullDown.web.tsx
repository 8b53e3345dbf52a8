import { ScrollView } from 'react-native';
import type { PullDownProps } from './pullDownProps';

/** Browsers show cards in the middle of the window, which nobody pulls. */
export const PullDown = ({ children }: Pick<PullDownProps, 'children'>) => children;

export const SheetScroll = ScrollView;
