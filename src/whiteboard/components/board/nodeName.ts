import { fill } from '@/translations/fill';
import { Ntrans } from '@/translations/Ntrans';
import { NODE_TYPES, type WhiteboardConnection, type WhiteboardNode } from '../../records';
import type { NodeOf } from '../../rules/boardMap';
import { isFreeEnd, SHAPES } from '../../rules/newNode';
import { partsOf } from '../bars/Bar';

/** "Oven, sticky note" */
export function nodeName({ type, isFrame, text }: WhiteboardNode): string {
  const t = Ntrans.getAll();
  const [, words, note, shape, stroke, frame, picture, sticker] = partsOf(t.board_tools);
  const names: Record<number, string | undefined> = {
    [NODE_TYPES.TEXT]: words,
    [NODE_TYPES.STICKY_NOTE]: note,
    [NODE_TYPES.SKETCH]: stroke,
    [NODE_TYPES.IMAGE]: picture,
    [NODE_TYPES.STICKER]: sticker,
  };
  const shapes: readonly number[] = SHAPES;
  const kind = isFrame ? frame : (names[type] ?? partsOf(t.board_shapes)[shapes.indexOf(type)] ?? shape);
  return [text, kind].filter(Boolean).join(', ');
}

/** "Oven, sticky note leads to Table for six, sticky note" */
export function arrowName({ from, to, text }: WhiteboardConnection, nodeOf: NodeOf): string {
  const [start, end] = [from, to].map(({ id }) => {
    const node = nodeOf(id);
    return node && !isFreeEnd(node) ? nodeName(node) : '…';
  });
  return [text, fill(Ntrans.getAll().leads_to, start ?? '', end ?? '')].filter(Boolean).join(', ');
}

/** As one reads: from the top down. */
export const inReadingOrder = (nodes: readonly WhiteboardNode[]): WhiteboardNode[] =>
  nodes.filter((node) => !isFreeEnd(node)).sort((a, b) => a.y - b.y || a.x - b.x);
