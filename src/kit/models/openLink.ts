import { Ntrans } from '@/translations/Ntrans';
import { openBrowserAsync } from './openBrowserAsync';
import { showInAppAlert } from './showBanner';

/** Opens an address that somebody wrote or tapped, and says so if it leads nowhere. */
export async function openLink(url: string): Promise<void> {
  try {
    await openBrowserAsync(url);
  } catch {
    showInAppAlert(Ntrans.getT(Ntrans.getAll().page_didnt_open), url);
  }
}
