import type { ScreenNavigation } from '@/navigation/go';

/** Browsers hear of nothing while the page is closed, and the page itself tells of the rest. */
export function useMessages(_: ScreenNavigation): void {}
