import type { ParamsOf, ScreenNavigation } from '@/navigation/go';

declare module '@/registry' {
  interface GlobalRegistry {
    // Navigation
    /** Of the phone's home screen, for code that is no screen. */
    navigation?: ScreenNavigation;
    /** Where the browser creates things; mounted beside the side bar. */
    creationSheet?: { show(what?: Partial<ParamsOf<'add'>>): void; hide(): void };
  }
}
