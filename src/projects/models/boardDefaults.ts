import { backendUrl, bucket } from '@/configuration';
import { ColorsModel } from '@/kit/models/ColorsModel';
import { palette } from '@/kit/rules/palette';
import { Ntrans } from '@/translations/Ntrans';
import type { BoardColumnRecord } from '../records';
import { namedColumn } from '../rules/boardColumns';

const t = Ntrans.getAll();

/** A picture of the product, under a fixed name. */
export const defaultBackground = (): string =>
  `${backendUrl()}/v0/b/${bucket()}/o/default_background?alt=media&token=open`;

export function getDefaultColumns(): BoardColumnRecord[] {
  return [
    { id: 1, ...namedColumn(Ntrans.getT(t.todo), ColorsModel.BLUE_COLOR), tasks: [] },
    { id: 2, ...namedColumn(Ntrans.getT(t.in_progress), palette.amber), tasks: [] },
    { id: 3, ...namedColumn(Ntrans.getT(t.done), ColorsModel.GREEN_COLOR), tasks: [] },
  ];
}
