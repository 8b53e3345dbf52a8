import { NorimTextField, type NorimTextFieldProps } from '@/forms/components/NorimTextField';

type EmailFieldProps = Pick<
  NorimTextFieldProps,
  'value' | 'onChangeText' | 'placeholder' | 'error' | 'onSubmitEditing' | 'onRef' | 'autoFocus' | 'editable'
>;

/** The address of an account. Password managers keep the password under it, so it looks the same to them everywhere. */
export function EmailField(props: EmailFieldProps) {
  return (
    <NorimTextField
      {...props}
      inputMode="email"
      autoComplete="username"
      textContentType="username"
      autoCapitalize="none"
      autoCorrect={false}
      returnKeyType="next"
      submitBehavior="submit"
    />
  );
}
