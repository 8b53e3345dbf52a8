import { Ntrans } from '@/translations/Ntrans';
import { sayStored } from '@/translations/rules/sayStored';
import { ANONYMOUS, INCOGNITO, type NotificationRecord } from '../records';
import { wordsWithoutName } from '../rules/notices';

/** Below the sender's name, in the reader's language. */
export const noticeWords = ({ text, userId }: Pick<NotificationRecord, 'text' | 'userId'>, sender?: string): string =>
  sayStored(wordsWithoutName(text ?? '', userId === ANONYMOUS ? INCOGNITO : sender), Ntrans.getT);
