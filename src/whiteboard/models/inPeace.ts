import { painted } from '@/kit/models/painted';

/** A page in the background is woken once a minute, and one that slept after hours: drawing hasn't taken that long. */
const LONGEST_REST_MS = 5000;

/**
 * For views of what others draw. Each of them may change a board hundreds of times a second, and to draw it takes longer:
 * it is drawn as it is by then, and twice as long is left for the person.
 */
export function inPeace(draw: () => void): () => void {
  let [isWanted, isBusy] = [false, false];
  const run = async () => {
    isBusy = true;
    try {
      while (isWanted) {
        isWanted = false;
        const begun = performance.now();
        draw();
        await painted();
        const taken = performance.now() - begun;
        await new Promise((rested) => setTimeout(rested, Math.min(2 * taken, LONGEST_REST_MS)));
      }
    } finally {
      isBusy = false;
    }
  };
  return () => {
    isWanted = true;
    if (!isBusy) void run();
  };
}
