import { Problem } from '@/kit/components/Problem';

/** Below a field that takes no more: what was pasted has lost its end. */
export const FullField = ({ text, limit = Number.POSITIVE_INFINITY }: { text: string; limit?: number }) =>
  text.length >= limit ? <Problem text={`${text.length}/${limit}`} /> : null;
