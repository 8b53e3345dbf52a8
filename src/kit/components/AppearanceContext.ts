import { createContext } from 'react';

/** What lies behind the screens. The client store provides it, apart from its lists, which change far more often. */
export interface Appearance {
  shouldUseImmersiveLayout: boolean;
  immersiveBgUrl?: string | null;
  shouldUseWallpaperLayout: boolean;
  wallpaperBgUrl?: string | null;
  /** Turned over after a change of appearance, so that raised surfaces are drawn again. */
  shouldRefresh3DComponents: boolean;
}

export const AppearanceContext = createContext<Appearance>({
  shouldUseImmersiveLayout: false,
  shouldUseWallpaperLayout: false,
  shouldRefresh3DComponents: false,
});
