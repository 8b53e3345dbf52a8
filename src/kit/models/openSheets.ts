import { models, registry } from '@/registry';

let open = 0;

/** Hides the floating plus buttons until the last sheet has been closed or left. Returns what to call then. */
export function hidePlusButtons(): () => void {
  if (open++ === 0) models.GlobalModel.hideMainPlusButton();
  let released = false;
  return () => {
    if (released) return;
    released = true;
    if (--open === 0 && !registry.keepMainPlusHidden) models.GlobalModel.showMainPlusButton();
  };
}

export const isAnySheetOpen = (): boolean => open > 0;
