import { Ntrans } from '@/translations/Ntrans';
import { showGlobalConfirm } from './showGlobalConfirm';

/** Nobody's words are thrown away without a question. Every way out of it but one goes on writing. */
export function askBeforeClosing(wouldLoseWords: boolean, close: () => void): void {
  if (!wouldLoseWords) {
    close();
    return;
  }
  const t = Ntrans.getAll();
  showGlobalConfirm({
    title: Ntrans.getT(t.changes_not_saved),
    message: Ntrans.getT(t.words_would_be_lost),
    okTitle: Ntrans.getT(t.throw_away),
    onOk: close,
    cancelTitle: Ntrans.getT(t.keep_writing),
  });
}

/** On all screens and sheets that are open, whichever is on top. */
export const unsavedWords = new Set<() => boolean>();

/** For what leads elsewhere from outside of the app, which may come while somebody is writing. */
export const askBeforeLeaving = (leave: () => void): void =>
  askBeforeClosing(
    [...unsavedWords].some((wouldLose) => wouldLose()),
    leave,
  );
