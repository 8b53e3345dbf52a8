const site = process.env.EXPO_PUBLIC_NORIM_URL ?? 'http://127.0.0.1:9099';

/** Pages of the product's web site that texts lead to, whatever their language. */
export const siteLinks = { home: site, learn: `${site}/learn` };
