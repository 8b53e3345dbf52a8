import { labelled } from '@/translations/labelled';
import { Ntrans } from '@/translations/Ntrans';
import {
  AUTOMATION_ACTION,
  type AutomationActionType,
  type AutomationRuleRecord,
  type AutomationTriggerPropertyItem,
  type AutomationValueItem,
  type EqualityOperator,
} from '../records';
import { operatorOf } from '../rules/automationTrigger';
import { wordsOf } from '../rules/ruleDraft';

const t = Ntrans.getAll();

const OPERATOR_WORDS: Record<EqualityOperator, string> = {
  EQUAL: t.equalTo,
  GT: t.greater_than,
  LT: t.less_than,
  CONTAINS: t.contains,
};

export const operatorWords = (operator: EqualityOperator): string => Ntrans.getT(OPERATOR_WORDS[operator]);

export const actionWords = (action: AutomationActionType): string => Ntrans.getT(AUTOMATION_ACTION[action]);

export function propertyName({ title, value, isCustomField }: AutomationTriggerPropertyItem): string {
  if (value === 'isCompleted') return Ntrans.getT(t.task_is_completed);
  // People name their own fields, and those names have no translation.
  return isCustomField ? title : Ntrans.getT(title);
}

const valueWords = (value: AutomationValueItem | string | null): string =>
  typeof value === 'object' ? (value?.title ?? value?.text ?? '') : value;

/** Within a sentence; in a list of choices it stands alone. */
const inside = (words: string): string => words.charAt(0).toLowerCase() + words.slice(1);

/** A rule is stored as an English sentence. Others read it as its blanks put it when it was made. */
export function ruleWords(rule: AutomationRuleRecord): { text: string; isBold: boolean }[] {
  if (Ntrans.language() === 'en') return wordsOf(rule);
  const { trigger, action } = rule;
  const { property } = trigger;
  const operator = property.type === 'Text' && operatorOf(trigger.equalityOperator);
  const connector = operator ? operatorWords(operator) : Ntrans.getT(t.is_changed_to);
  const when = property.noValueRequired ? [] : [inside(connector), valueWords(trigger.value)];
  const then = action.property ? [propertyName(action.property), Ntrans.getT(t.changed_to)] : [];
  const said = (words: string[]) => Ntrans.join('', ...words.filter(Boolean));
  const what = said([...then, valueWords(action.value)]).trim();
  return [
    { text: Ntrans.getT(t.when), isBold: true },
    { text: `${said([propertyName(property), ...when])} `, isBold: false },
    { text: inside(Ntrans.getT(t.then)), isBold: true },
    { text: what ? said([labelled(action.typeCode, what)]) : said([Ntrans.getT(action.typeCode)]), isBold: false },
  ];
}
