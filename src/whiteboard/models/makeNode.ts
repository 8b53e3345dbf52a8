import { randomUuid } from '@/data/randomUuid';
import { store } from '@/store/store';
import { NODE_TYPES, type Point, type WhiteboardNode } from '../records';
import { isNodeGeometry, type NodeDraft, nameInId } from '../rules/newNode';

export const makeNodeId = (type?: number, isFrame = false): string =>
  `${nameInId(type, isFrame)}-${randomUuid()}-${store.userId}`;

/** A node as the signed-in person makes it now. Whoever adds it says where. */
export function makeNode(draft: NodeDraft): WhiteboardNode {
  const { type, isFrame = false, x = 100, y = 200 } = draft;
  return {
    width: 100,
    height: 100,
    fill: 'transparent',
    textColor: 'black',
    stroke: 'transparent',
    strokeWidth: 0,
    text: '',
    imageUrl: null,
    points: [],
    textSize: 18,
    opacity: 1,
    ...draft,
    isFrame,
    x,
    y,
    originalX: x,
    originalY: y,
    id: makeNodeId(type, !!isFrame),
    isGeometry: isNodeGeometry(type),
    createdBy: store.userId ?? '',
    dateCreated: Date.now(),
  };
}

/** For an arrow that ends on empty board. */
export const makeFreeEnd = ({ x, y }: Point): WhiteboardNode => ({
  id: `ARROWFAKENODE${randomUuid()}`,
  type: NODE_TYPES.SQUARE,
  x,
  y,
  width: 2,
  height: 2,
  fill: 'transparent',
});
