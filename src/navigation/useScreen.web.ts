import type { ScreenNavigation } from './go';

export const useScreen = (): ScreenNavigation | undefined => undefined;
