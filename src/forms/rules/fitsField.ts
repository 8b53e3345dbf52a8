import { withFewTurns } from '@/kit/rules/withFewTurns';

/** From one script to another. So many take browsers half a second, and nobody types more. */
const MOST_TURNS = 1000;

/** Others may have written what no field can lay out: that is only read. */
export const fitsField = (text: string): boolean => withFewTurns(text, MOST_TURNS) === text;
