import { changedFields } from '@/data/rules/mergeRecord';

const withoutBlanks = (form: object) =>
  Object.fromEntries(
    Object.entries(form).map(([name, value]) => [name, typeof value === 'string' ? value.trim() || null : value]),
  );

/** Whether something would be lost with a form: it holds anything else than when it was opened. */
export const isChanged = <Form extends object>(opened: Form, now: Form): boolean =>
  Object.keys(changedFields(withoutBlanks(opened), withoutBlanks(now))).length > 0;
