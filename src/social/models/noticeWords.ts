import { Ntrans } from '@/translations/Ntrans';
import { sayStored } from '@/translations/rules/sayStored';
import { wordsWithoutName } from '../rules/notices';

/** Below the sender's name, in the reader's language. */
export const noticeWords = (text: string, sender?: string): string =>
  sayStored(wordsWithoutName(text, sender), Ntrans.getT);
