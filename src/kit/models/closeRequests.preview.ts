import { onCloseRequest as onBack } from './closeRequests.native';
import { onCloseRequest as onEscape } from './closeRequests.web';

/** A phone in a browser window: the simulated back button and the keyboard of who looks at it. */
export function onCloseRequest(close: () => void): () => void {
  const stops = [onBack(close), onEscape(close)];
  return () => {
    for (const stop of stops) stop();
  };
}
