import { painted } from '@/kit/models/painted';

/** A page in the background is woken once a minute, and one that slept after hours: drawing hasn't taken that long. */
const LONGEST_REST_MS = 5000;

/**
 * For views of what others draw. Each of them may change a board hundreds of times a second, and to draw it takes longer:
 * it is drawn as it is by then, and twice as long is left for the person. What is given back ends after that.
 */
export function inPeace(draw: () => void, isDrawn = () => true): () => Promise<void> {
  let isWanted = false;
  let peace: Promise<void> | null = null;
  const run = async () => {
    try {
      while (isWanted) {
        isWanted = false;
        const begun = performance.now();
        const taken = () => performance.now() - begun;
        draw();
        do await painted();
        while (!isDrawn() && taken() < LONGEST_REST_MS);
        await new Promise((rested) => setTimeout(rested, Math.min(2 * taken(), LONGEST_REST_MS)));
      }
    } finally {
      peace = null;
    }
  };
  return () => {
    isWanted = true;
    peace ??= Promise.resolve().then(run);
    return peace;
  };
}
