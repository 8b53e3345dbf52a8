import type * as phones from './ringing';

/** Browsers don't ring. */
export const mayRing: typeof phones.mayRing = async () => false;
export const planRings: typeof phones.planRings = async () => {};
export const followRings: typeof phones.followRings = () => () => {};
export const silenceReminders: typeof phones.silenceReminders = async () => {};
