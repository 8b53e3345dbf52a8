import type { ReactNode, Ref } from 'react';
import { Ntrans } from '@/translations/Ntrans';
import { NorimBottomHalfSheet, type NorimBottomHalfSheetHandle } from './NorimBottomHalfSheet';

/** What a choice says, in English or translated, and what it does. A sign may stand behind the words. */
export type Action = readonly [text: string, run: () => unknown, sign?: ReactNode];

interface ActionMenuProps {
  actions: readonly Action[];
  ref: Ref<NorimBottomHalfSheetHandle>;
}

/** A menu in which each choice knows what it does. */
export const ActionMenu = ({ actions, ref }: ActionMenuProps) => (
  <NorimBottomHalfSheet
    ref={ref}
    options={actions.map(([text]) => Ntrans.getT(text))}
    markOf={(index) => actions[index]?.[2]}
    onPress={(index) => void actions[index]?.[1]()}
  />
);
