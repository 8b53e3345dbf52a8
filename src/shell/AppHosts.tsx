import { GlobalConfettiView } from '@/kit/components/GlobalConfettiView';
import { LayerHost } from '@/kit/components/modals/Layer';
import { NorimAlertModal } from '@/kit/components/modals/NorimAlertModal';
import { BannerHost } from '@/social/components/BannerHost';

/** All that is drawn over the screens. Stands once, after the navigator and inside the client store. */
export function AppHosts() {
  return (
    <>
      <GlobalConfettiView />
      <NorimAlertModal />
      <LayerHost />
      <BannerHost />
    </>
  );
}
