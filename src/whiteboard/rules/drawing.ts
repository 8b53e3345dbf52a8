import type { WhiteboardConnection, WhiteboardNode } from '../records';
import { type Box, overlaps, widened } from './boardView';
import { drawnBox } from './nodeBox';
import { arrowsNear, type NodeOf, type PlacedArrow } from './placedArrow';

/** What the canvas shows of a board: not what is in the hand, nor the words that are being typed. */
export interface Drawing {
  nodes: readonly WhiteboardNode[];
  connections: readonly WhiteboardConnection[];
  nodeOf: NodeOf;
  /** The board's look, if a node has no mind of its own. */
  isShaded: boolean;
}

export type Thing = WhiteboardNode | PlacedArrow;

export const isArrow = (thing: Thing): thing is PlacedArrow => 'connection' in thing;

/** An arrow's head and its label, which is up to 400 wide and stands below the middle. */
const AROUND_ARROW = { plain: 30, labelled: 200 };

const boxOf = (thing: Thing): Box =>
  isArrow(thing)
    ? widened(thing.box, thing.connection.text ? AROUND_ARROW.labelled : AROUND_ARROW.plain)
    : drawnBox(thing);

export const thingsAt = (things: readonly Thing[], area: Box): Thing[] =>
  things.filter((thing) => overlaps(boxOf(thing), area));

/** In the order in which they are painted. */
export const thingsIn = ({ nodes, connections, nodeOf }: Drawing, area: Box): Thing[] => [
  ...thingsAt(nodes, area),
  ...thingsAt(arrowsNear(connections, nodeOf, widened(area, AROUND_ARROW.labelled)), area),
];
