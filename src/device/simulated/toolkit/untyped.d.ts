declare module 'react-native-web/dist/exports/StyleSheet/preprocess' {
  type Style = Record<string, unknown>;
  export const preprocess: (style: Style | null | undefined, options?: object) => Style;
}
