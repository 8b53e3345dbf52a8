import { useWindowDimensions } from 'react-native';

/** As wide as a phone. */
export const useNarrow = (): boolean => useWindowDimensions().width < 500;
