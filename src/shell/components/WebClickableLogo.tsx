import { webUrl } from '@/configuration';
import { PlatformImage } from '@/kit/components/PlatformImage';
import { TouchableButton } from '@/kit/components/TouchableButton';
import logo from '../../../assets/logo.svg';

/** Leads out of the app, to the product's web site. */
export function WebClickableLogo() {
  return (
    <TouchableButton accessibilityLabel="Norim" onPress={() => window.location.assign(webUrl())}>
      <PlatformImage source={logo} style={{ width: 50, height: 50, borderRadius: 25 }} />
    </TouchableButton>
  );
}
