import { APP_VERSION } from '@/configuration';
import { LocalStore } from '@/data/LocalStore';
import { state } from '@/store/state';
import type { StoreWork } from '@/store/store';
import { Ntrans } from '@/translations/Ntrans';

const hasNotes = (): boolean => !!Ntrans.getT(Ntrans.getAll().new_release_notes_12_7_3);

/** Shows the badge until the notes of this version have been seen. */
export async function checkReleaseNotes(): Promise<void> {
  if (hasNotes()) state.set({ showReleaseNotesBadge: !(await LocalStore.getItem(APP_VERSION)) });
}

export const setShowReleaseNotesModal: StoreWork['setShowReleaseNotesModal'] = (showReleaseNotesModal) => {
  state.set({ showReleaseNotesModal });
  if (!showReleaseNotesModal && hasNotes()) void LocalStore.setItem(APP_VERSION, 'TRUE');
};
