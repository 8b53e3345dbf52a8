import { webUrl } from '@/configuration';

/** Pages of the product's web site that texts lead to, whatever their language. */
export const siteLinks = { home: webUrl(), learn: `${webUrl()}/learn` };
