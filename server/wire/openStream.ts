import type { BrowserChannel, Stream } from './BrowserChannel';
import { asJson, type Json, toFailure } from './firestoreForms';
import { readMessage } from './postedMessages';

/** An idle write channel holds one of the few connections that a browser has. It ends after two such pauses. */
const WRITE_PAUSE = 750;

/** One of the two streams of the document database. */
export interface DocumentStream {
  receive(message: Json): void;
  end(): void;
}

/**
 * Puts a stream on a channel. `open` is called with the first message, and `checkIdentity` throws when the
 * client's ID token holds no longer.
 */
export function openStream(
  channel: BrowserChannel,
  kind: 'Listen' | 'Write',
  open: () => DocumentStream,
  checkIdentity: () => void,
): Stream {
  let stream: DocumentStream | undefined;
  let isOver = false;
  const idle = kind === 'Write' ? setTimeout(closeIdle, WRITE_PAUSE).unref() : null;

  /**
   * A client that missed an answer would write again on its next channel. So the first pause only makes it
   * connect anew, which tells what it has heard.
   */
  function closeIdle(): void {
    if (channel.isConnected && channel.isHeard) {
      channel.close();
    } else {
      channel.yieldConnection();
      idle?.refresh();
    }
  }

  /** After a failure the client sends everything again, on a new stream: this one must do nothing more. */
  function attempt(work: () => void): void {
    if (isOver) return;
    try {
      work();
    } catch (error) {
      isOver = true;
      stream?.end();
      channel.send(JSON.stringify({ error: toFailure(error).error }));
    }
  }

  return {
    receive(message) {
      idle?.refresh();
      attempt(() => {
        const json = asJson(readMessage(message), 'A message');
        stream ??= open();
        stream.receive(json);
      });
    },
    checkIdentity: () => attempt(checkIdentity),
    end() {
      if (idle) clearTimeout(idle);
      stream?.end();
    },
  };
}
