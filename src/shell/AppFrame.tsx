import { type ReactNode, useMemo } from 'react';
import { AppearanceContext } from '@/kit/components/AppearanceContext';
import { BannerHost } from '@/kit/components/banners/BannerHost';
import { GlobalConfettiView } from '@/kit/components/GlobalConfettiView';
import { LayerHost } from '@/kit/components/modals/Layer';
import { NorimAlertModal } from '@/kit/components/modals/NorimAlertModal';
import { useGlobal } from '@/store/GlobalContext';
import { AccountErrands } from '@/users/components/AccountErrands';

/** Stands around the navigator, inside the client store: tells the kit what lies behind the screens and draws what lies over them. */
export function AppFrame({ children }: { children: ReactNode }) {
  const shouldUseImmersiveLayout = useGlobal((global) => global.shouldUseImmersiveLayout);
  const immersiveBgUrl = useGlobal((global) => global.immersiveBgUrl);
  const shouldUseWallpaperLayout = useGlobal((global) => global.shouldUseWallpaperLayout);
  const wallpaperBgUrl = useGlobal((global) => global.wallpaperBgUrl);
  const shouldRefresh3DComponents = useGlobal((global) => global.shouldRefresh3DComponents);
  const appearance = useMemo(
    () => ({
      shouldUseImmersiveLayout,
      immersiveBgUrl,
      shouldUseWallpaperLayout,
      wallpaperBgUrl,
      shouldRefresh3DComponents,
    }),
    [shouldUseImmersiveLayout, immersiveBgUrl, shouldUseWallpaperLayout, wallpaperBgUrl, shouldRefresh3DComponents],
  );
  return (
    <AppearanceContext value={appearance}>
      {children}
      <GlobalConfettiView />
      <NorimAlertModal />
      <LayerHost />
      <BannerHost />
      <AccountErrands />
    </AppearanceContext>
  );
}
