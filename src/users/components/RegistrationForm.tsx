import { useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';
import { NorimOfficialButton } from '@/kit/components/NorimOfficialButton';
import { NorimText } from '@/kit/components/NorimText';
import { theme, type } from '@/kit/components/theme';
import { UserModel } from '../models/UserModel';
import { isEmailAddress, isLongEnough } from '../rules/signUpChecks';
import { accountWords } from './accountWords';
import { CodeSheet } from './CodeSheet';
import { EntryCard } from './EntryCard';
import { Field, Problem } from './Field';
import { Form } from './Form';

interface Errors {
  email?: string;
  password?: string;
  form?: string;
}

const ACCOUNT_FOUND =
  "There is already an account registered for this email address. Please try to sign in or tap the 'Forgot Password' link to regain access.";

/** The browser's sign-up: the address is proven by a mailed code before there is an account. */
export function RegistrationForm({ cardWidth }: { cardWidth: number }) {
  const [name, setName] = useState('');
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [errors, setErrors] = useState<Errors>({});
  const [isLoading, setIsLoading] = useState(false);
  const [isCodeAsked, setIsCodeAsked] = useState(false);
  const emailField = useRef<TextInput>(null);
  const passwordField = useRef<TextInput>(null);

  const findErrors = (): Errors => {
    if (!name.trim() || !email.trim() || !password.trim()) return { form: 'All fields are required' };
    if (!isEmailAddress(email)) return { email: 'Please enter a valid email address' };
    if (!isLongEnough(password)) return { password: 'Password should be at least 6 characters long.' };
    return {};
  };

  const onShowVerificationCodePrompt = async () => {
    if (isLoading) return;
    const found = findErrors();
    setErrors(found);
    if (Object.keys(found).length) return;
    setIsLoading(true);
    try {
      const botToken = await UserModel.proveHuman();
      if (await UserModel.Web_checkIfUserExistsBasedOnEmail(email.trim())) setErrors({ email: ACCOUNT_FOUND });
      else {
        await UserModel.sendVerificationCode(email, 'SIGN_UP', botToken);
        setIsCodeAsked(true);
      }
    } catch {
      setErrors({ form: "We couldn't send your verification code. Check your connection and try again." });
    }
    setIsLoading(false);
  };

  const onPassedCV = async () => {
    setIsCodeAsked(false);
    setIsLoading(true);
    const problem = await UserModel.registerOnWeb(email, password, name);
    // On success the next page is on its way.
    if (!problem) return;
    setErrors({
      form: problem === 'other' ? 'We were unable to sign you up. Please try again later.' : accountWords(problem),
    });
    setIsLoading(false);
  };

  return (
    <EntryCard width={cardWidth}>
      <Form label="Create account" onSubmit={onShowVerificationCodePrompt}>
        <NorimText text="Let's get started:" style={[type('long'), { color: theme().inkSoft, marginBottom: 14 }]} />
        <Field
          autoFocus
          label="Name"
          value={name}
          onChangeText={setName}
          autoComplete="name"
          submitBehavior="submit"
          onSubmitEditing={() => emailField.current?.focus()}
        />
        <Field
          ref={emailField}
          label="Email"
          value={email}
          onChangeText={setEmail}
          error={errors.email}
          inputMode="email"
          autoComplete="username"
          autoCapitalize="none"
          autoCorrect={false}
          submitBehavior="submit"
          onSubmitEditing={() => passwordField.current?.focus()}
        />
        <Field
          ref={passwordField}
          label="Password"
          value={password}
          onChangeText={setPassword}
          error={errors.password}
          isSecret
          autoComplete="new-password"
          submitBehavior="submit"
          onSubmitEditing={onShowVerificationCodePrompt}
        />
        <NorimOfficialButton
          text={isLoading ? 'Processing...' : 'Create account'}
          onPress={onShowVerificationCodePrompt}
          disabled={isLoading}
          isLoading={isLoading}
          top={12}
        />
        {errors.form && (
          <View style={{ alignItems: 'center', marginTop: 12 }}>
            <Problem text={errors.form} />
          </View>
        )}
      </Form>
      <CodeSheet
        visible={isCodeAsked}
        onHide={() => setIsCodeAsked(false)}
        check={(code) => UserModel.checkVerificationCode(email, code)}
        onPassed={onPassedCV}
      />
    </EntryCard>
  );
}
