import { Ntrans } from './Ntrans';
import { apart } from './rules/apart';

const colons: Record<string, string | undefined> = { fr: '\u00a0: ', ja: '：', zh: '：' };

/** "Points: 5", as the language sets its colon. The first is a text of the catalogue, the other anybody's. */
export function labelled(text: string, value: string | number = ''): string {
  const name = Ntrans.getT(text);
  return (name + (colons[Ntrans.language()] ?? ': ') + apart(`${value}`, name)).trimEnd();
}
