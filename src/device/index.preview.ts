import { backendUrl } from '@/configuration';
import { simulatePhone } from './simulated/sim';

export const sim = simulatePhone(location.search, () => new URL(backendUrl()).origin);
globalThis.sim = sim;

export const device = sim.device;
