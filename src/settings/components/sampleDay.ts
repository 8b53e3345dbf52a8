import { Ntrans } from '@/translations/Ntrans';

/** What an ordinary day might hold, for pictures of one. */
export function sampleDay() {
  const [stretch = '', lunch = '', flowers = '', read = ''] = Ntrans.getT(Ntrans.getAll().sample_day).split(';');
  return { stretch, lunch, flowers, read };
}
