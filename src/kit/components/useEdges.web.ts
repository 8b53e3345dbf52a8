import { NO_EDGES } from './edges';

/** Browsers show the page in what they leave free. */
export const useEdges = () => NO_EDGES;
export const useKeyboard = (_front: object) => 0;
