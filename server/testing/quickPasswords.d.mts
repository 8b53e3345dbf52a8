/**
 * Types the switch by which tests turn cheap password hashing off.
 */
export const passwords: { areQuick: boolean };
