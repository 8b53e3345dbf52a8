import type { TextInputProps } from 'react-native';

/** What Enter does in a field. Browsers, and the phone preview with them, know only the older word for it. */
export const enterKey = (
  submitBehavior: TextInputProps['submitBehavior'],
): Pick<TextInputProps, 'submitBehavior' | 'blurOnSubmit'> =>
  submitBehavior ? { submitBehavior, blurOnSubmit: submitBehavior === 'blurAndSubmit' } : {};
