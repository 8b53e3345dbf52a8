import { spawn } from 'node:child_process';

/** In seconds. Longer than anything honest takes at a stretch, also on a slow disk. */
const PATIENCE = 30;

/** In milliseconds, where it fails already at its start: the disk may be full, or the memory. */
const PAUSE = 3000;

/**
 * Runs a program of Node's that says each second that it is at work, and starts it anew when it ends by itself or stands
 * still: people notice a short pause. One that never came so far would fail again, and has said why.
 */
export function keepRunning(program, options, onEnd, patience = PATIENCE) {
  let running;
  let isStopping = false;
  let hasWorked = false;
  const begin = () => {
    if (isStopping) return;
    // Counted in turns, not by the clock, which goes on while the machine sleeps.
    let silence = Number.NEGATIVE_INFINITY;
    running = spawn(process.execPath, program, { ...options, stdio: ['inherit', 'inherit', 'inherit', 'ipc'] });
    running.on('message', () => {
      silence = 0;
      hasWorked = true;
    });
    const watch = setInterval(() => {
      silence += 1;
      if (silence > patience) running.kill('SIGKILL');
    }, 1000);
    running.on('exit', (code, signal) => {
      clearInterval(watch);
      if (isStopping || code === 0 || !hasWorked) return onEnd(code ?? 1);
      const why = silence > patience ? `stood still for ${patience} seconds` : `ended by itself (${signal ?? code})`;
      console.error(`${new Date().toISOString()} Norim ${why}, and starts anew`);
      setTimeout(begin, silence < 0 ? PAUSE : 0);
    });
  };
  begin();
  return {
    /** Without a signal when it has been told already. */
    stop(signal = 0) {
      isStopping = true;
      // Between two starts there is none to be told.
      if (!running.kill(signal)) onEnd(0);
    },
  };
}
