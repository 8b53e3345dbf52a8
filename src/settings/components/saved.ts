import { showInAppNotification } from '@/kit/models/showBanner';
import { reported } from '@/report';
import { keepSettings } from '@/store/keptSettings';
import type { Settings } from '@/store/rules/storedSettings';
import { Ntrans } from '@/translations/Ntrans';

const AFTER_MS = 500;
let timer: ReturnType<typeof setTimeout>;

/** For pages without a save button: says "Saved" once the last of quick changes is stored. */
export function saveAndSay(changes: Partial<Settings>): void {
  clearTimeout(timer);
  keepSettings(changes).then(() => {
    clearTimeout(timer);
    timer = setTimeout(() => showInAppNotification(Ntrans.getT(Ntrans.getAll().saved)), AFTER_MS);
  }, reported('keeping a setting'));
}
