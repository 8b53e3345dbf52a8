export interface ModalMotion {
  shown: boolean;
  /** Where the box comes from, and goes to. */
  from: 'bottom' | 'right' | 'center';
  still: boolean;
  /** How dark all that lies behind becomes, from 0 to 1. */
  veil: number;
  ms: { openMs: number; closeMs: number };
  onPulledAway?: () => void;
}
