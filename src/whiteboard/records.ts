import type { Milliseconds } from '@/agenda/records';

/** The kinds of nodes. Their order matters: node ids are named by it. */
export const NODE_TYPES = Object.freeze({
  TEXT: 1,
  STICKER: 2,
  SHAPE: 3,
  STICKY_NOTE: 4,
  UNKNOWN: 5,
  SKETCH: 6,
  ARROW: 7,
  IMAGE: 8,
  FRAME: 9,
  SQUARE: 10,
  RECTANGLE: 12,
  CIRCLE: 13,
  TRIANGLE: 14,
  OVAL: 15,
  TRAPEZOID: 16,
  PENTAGON: 17,
  HEXAGON: 25,
  OCTAGON: 19,
  ELLIPSES: 20,
  POLYGON: 21,
  STAR: 22,
  ROUNDED_SQUARE: 23,
  RHOMBUS: 24,
  PARALLELOGRAM: 26,
  LINE: 27,
} as const);
export type NodeType = (typeof NODE_TYPES)[keyof typeof NODE_TYPES];

export const HISTORY_CHANGE_TYPE = Object.freeze({ NODES: 1, CONNECTIONS: 2, GROUPS: 3 } as const);
export type HistoryChangeType = (typeof HISTORY_CHANGE_TYPE)[keyof typeof HISTORY_CHANGE_TYPE];

/** What the phone's host tells the board's page. */
export const CANVAS_ACTION_TYPES = Object.freeze({
  UPDATE_PEN_PROPS: 1,
  PEN_ENABLED: 2,
  UNDO: 3,
  REDO: 4,
  NODE: 5,
  UPDATE_NODE: 6,
  REMOVE_NODE: 7,
  DUPLICATE_NODE: 8,
  MOVE_NODE_ZINDEX: 9,
  GROUP_NODES: 10,
  EMPTY: 11,
  MOVE_NODE: 12,
  RESHAPE_NODE: 13,
  CONNECT_NODE: 14,
  PULL_ARROW: 15,
} as const);
export type CanvasActionType = (typeof CANVAS_ACTION_TYPES)[keyof typeof CANVAS_ACTION_TYPES];

export interface Point {
  x: number;
  y: number;
}

/** {goalId}/board/nodesAndConnections in the realtime tree, as JSON text. */
export interface WhiteboardSnapshot {
  /** An earlier node is drawn beneath a later one; frames stand first. */
  nodes: WhiteboardNode[];
  connections: WhiteboardConnection[];
  groups: WhiteboardGroup[];
  stagePosition?: Point;
  stageScale?: Point;
  use3dStyle?: boolean;
  lastSavedBy?: string;
  lastModified?: Milliseconds;
  /** By pages: which state of its board was the last to be stored. */
  saves?: Record<string, number>;
}

export interface WhiteboardNode {
  id: string;
  type: NodeType;
  isFrame?: boolean | null;
  /** x and y are its centre, else its top left corner. */
  isGeometry?: boolean;
  x: number;
  y: number;
  originalX?: number;
  originalY?: number;
  /** Null for a sketch. */
  width: number | null;
  height: number | null;
  rotation?: number;
  text?: string | null;
  innerHTML?: string;
  textSize?: number;
  textColor?: string | null;
  textAlign?: 'left' | 'center' | 'right';
  fontFamily?: string;
  isBoldText?: boolean;
  fill?: string | null;
  stroke?: string | null;
  strokeWidth?: number;
  dash?: number[];
  opacity?: number;
  cornerRadius?: number;
  radius?: number;
  sides?: number;
  numPoints?: number;
  innerRadius?: number;
  outerRadius?: number;
  radiusX?: number;
  radiusY?: number;
  /** x and y in turn. */
  points?: number[];
  imageUrl?: string | null;
  linkUrl?: string;
  locked?: boolean;
  /** Decides for this node, else the board's own does. */
  use3dStyle?: boolean;
  groupId?: string | null;
  frameId?: string | null;
  createdBy?: string;
  dateCreated?: Milliseconds;
}

export interface WhiteboardConnection {
  /** "ARROW_{from}_{to}_{offset}_{curve}" */
  id: string;
  /** Copies from when the connection was written: look the nodes up by id. */
  from: WhiteboardNode;
  to: WhiteboardNode;
  fill?: string;
  stroke?: string;
  strokeWidth?: number;
  text?: string;
  textSize?: number;
  tension?: number;
  pointerWidth?: number;
  /** Keeps several connections between the same nodes apart. */
  offset?: number;
  curvePower?: number;
  pointerAtBeginning?: boolean;
  pointerAtEnding?: boolean;
  arrowHeadType?: 'pointerAtEnding' | 'pointerAtBeginning' | 'both' | 'none';
  curvingType?: 'Curved' | 'Straight';
  /** Where somebody moved the bend to. */
  curve?: Point | null;
  dash?: number[];
  linkUrl?: string;
  locked?: boolean;
}

export interface WhiteboardGroup {
  id: string;
  nodeIds: string[];
}

/** "EMPTY" is the board before the first change since the page was opened. */
export type WhiteboardHistoryEntry =
  | 'EMPTY'
  | {
      nodes: WhiteboardNode[];
      connections: WhiteboardConnection[];
      groups: WhiteboardGroup[];
      changeType: HistoryChangeType[];
    };

export interface BoardActionMessage {
  type: CanvasActionType;
  data: unknown;
}

export interface BoardSelectionMessage {
  selectedArrow: WhiteboardConnection | null;
  selectedNode: WhiteboardNode | null;
  selectedGroupId: string | null;
  transformerNodes: unknown[];
  isPencilEnabled: boolean;
  canUndo?: boolean;
  canRedo?: boolean;
  /** Where it ends on the page, in pixels from the top. */
  selectionBottom?: number;
  /** What was drawn or typed last would be lost with the page. */
  isUnsaved?: boolean;
}

/** {goalId}/mouse_events/{uid} in the realtime tree. */
export interface MouseEventRecord extends Point {
  userId: string;
  username: string;
  color: string;
}
