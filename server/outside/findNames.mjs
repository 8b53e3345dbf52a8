import { Resolver } from 'node:dns/promises';
import { parentPort } from 'node:worker_threads';

/** Milliseconds. Of a name's servers, at first. */
const MOST_SILENCE = 1500;
/** Of each kind. Names may have thousands. */
const MOST_ADDRESSES = 20;

parentPort.on('message', async ({ host, port }) => {
  const names = new Resolver({ timeout: MOST_SILENCE, tries: 2 });
  const answers = await Promise.allSettled([names.resolve4(host), names.resolve6(host)]);
  port.postMessage(answers.flatMap(({ value = [] }) => value.slice(0, MOST_ADDRESSES)));
  port.close();
});
