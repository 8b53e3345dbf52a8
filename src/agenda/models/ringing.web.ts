import type { Stop } from '@/device/types';

/** Browsers don't ring. */
export const mayRing = async (): Promise<boolean> => false;
export const askToRing = async (): Promise<void> => {};
export const planRings = async (): Promise<void> => {};
export const followRings = (): Stop => () => {};
export const silenceReminders = async (): Promise<void> => {};
