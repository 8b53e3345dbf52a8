import type { Plain } from '../access/caller';
import type { Backend } from '../Backend';
import type { Change } from '../store/Data';
import type { Tree } from '../store/tree';

export interface QueueCall extends Pick<Backend, 'accounts' | 'limits' | 'now' | 'settings'> {
  /** The uid of who added the document. */
  writer: string | null;
  /** From where it was added. Nobody knows of what an earlier run left. */
  network: string;
}

/**
 * What a queued document sets off. It may run again before anything is stored, so it only reads and changes. Others
 * wait for each transaction, so long effects go on in the next one, which finds in `queued` what this one answers.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: most effects answer nothing
export type Effect = (change: Change, queued: Plain, call: QueueCall & { tree: Tree }) => Promise<void | Plain>;
