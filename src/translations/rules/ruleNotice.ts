import { truncateString } from '@/kit/rules/truncateString';
import { AUTOMATION_NAME } from '@/projects/records';
import { AllAppStrings as t } from '../AllAppStrings';

/** What a rule tells somebody of a task. In English, as it is stored for whoever reads it. */
export const ruleNotice = (title: string | undefined): string =>
  `${AUTOMATION_NAME}: ${t.you_were_set_to_be_notified}: ${truncateString(title)}`;

/**
 * The same for what another person's app says: a rule speaks in the name of who made it, so no other words than these come
 * from them. Earlier versions say it in their own language.
 */
export const honestNotice = (text: unknown): string => ruleNotice(String(text).split(': ').slice(2).join(': '));
