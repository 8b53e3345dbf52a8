import { Worker } from 'node:worker_threads';
import { noteFailure } from './noteFailure';

/** Gives the thread that runs `file`, begun when it is first asked for, and anew after it has ended. `doing`: for the log. */
export function helperThread(file: URL, doing: string): () => Worker {
  let running: Worker | undefined;
  const open = () => {
    const opened = new Worker(file);
    opened.unref();
    opened.on('error', (error) => noteFailure(doing, error));
    opened.on('exit', () => {
      running = undefined;
    });
    return opened;
  };
  return () => {
    running ??= open();
    return running;
  };
}
