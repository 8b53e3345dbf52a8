/** Settings of the app, put in when it is built. The README lists them. */

// The bundler replaces each `process.env.EXPO_PUBLIC_…` by its value, so every name is written out.
// They are read when used: tests start a backend of their own and say here where it is.

const LOCAL_BACKEND = 'http://127.0.0.1:9099';

const withoutSlash = (address: string) => address.replace(/\/+$/, '');

/**
 * Where the local backend answers. It serves the built pages too, so these need no setting; while developing,
 * another server serves them.
 */
export function backendUrl(): string {
  const set = process.env.EXPO_PUBLIC_NORIM_URL;
  if (set) return withoutSlash(set);
  return typeof location === 'undefined' || __DEV__ || !location.origin ? LOCAL_BACKEND : location.origin;
}

/** The product's public web site, also the test of being online. */
export function webUrl(): string {
  return withoutSlash(process.env.EXPO_PUBLIC_NORIM_WEB_URL || backendUrl());
}

export const projectId = (): string => process.env.EXPO_PUBLIC_NORIM_PROJECT || 'norim-local';
export const bucket = (): string => process.env.EXPO_PUBLIC_NORIM_BUCKET || 'norim-local';
export const placeholderDomain = (): string => process.env.EXPO_PUBLIC_NORIM_PLACEHOLDER_DOMAIN || 'norim.invalid';
export const proof = (): string => process.env.EXPO_PUBLIC_NORIM_PROOF || 'n'.repeat(30);
export const botSiteKey = (): string => process.env.EXPO_PUBLIC_NORIM_BOT_SITE_KEY || '';

export const APP_VERSION = '12.7.6';

/** Web configurations of hosted projects, as JSON text; without them the local backend is used. */
export const hostedProject = (isDev: boolean): string | undefined =>
  isDev ? process.env.EXPO_PUBLIC_NORIM_FIREBASE_DEV : process.env.EXPO_PUBLIC_NORIM_FIREBASE;
