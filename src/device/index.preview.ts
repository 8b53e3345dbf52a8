import { backendUrl } from '@/configuration';
import { simulatePhone } from './simulated/sim';

export const sim = simulatePhone(location.search, () => new URL(backendUrl()).origin);
globalThis.sim = sim;

// What a pressed link is to a phone, the address of a page is to this one: it opens once.
const [, page] = /^\/phone\/(.+)/.exec(location.pathname) ?? [];
if (page && page !== 'gallery') {
  sim.app.openLink(`norim://${page}`);
  history.replaceState(history.state, '', `/phone/${location.search}`);
}

export const device = sim.device;
