declare module 'react-native-web/dist/exports/StyleSheet/preprocess' {
  type Style = Record<string, unknown>;
  export const preprocess: (style: Style | null | undefined, options?: object) => Style;
}
declare module 'react-native-web/dist/modules/TextInputState' {
  const TextInputState: Record<'currentlyFocusedInput' | 'currentlyFocusedField', () => Element | null>;
  export default TextInputState;
}
