import type { BrowserChannel, Stream } from './BrowserChannel';
import { asJson, type Json, toFailure } from './firestoreForms';
import { readMessage } from './postedMessages';

/** An idle write channel holds one of the few connections that a browser has. It ends after two such pauses. */
const WRITE_PAUSE = 750;

/** One of the two streams of the document database. */
export interface DocumentStream {
  receive(message: Json): void | Promise<void>;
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
  /** Ends with the last message so far: each waits until the one before it was answered. */
  let turn = Promise.resolve();
  let unanswered = 0;
  const idle = kind === 'Write' ? setTimeout(closeIdle, WRITE_PAUSE).unref() : null;

  /**
   * A client that missed an answer would write again on its next channel. So the first pause only makes it
   * connect anew, which tells what it has heard.
   */
  function closeIdle(): void {
    if (unanswered) {
      idle?.refresh();
    } else if (channel.isConnected && channel.isHeard) {
      channel.close();
    } else {
      channel.yieldConnection();
      idle?.refresh();
    }
  }

  /** After a failure the client sends everything again, on a new stream: this one must do nothing more. */
  async function attempt(work: () => void | Promise<void>): Promise<void> {
    if (isOver) return;
    try {
      await work();
    } catch (error) {
      isOver = true;
      stream?.end();
      channel.send(JSON.stringify({ error: toFailure(error).error }));
    }
  }

  return {
    receive(message) {
      idle?.refresh();
      unanswered += 1;
      const answer = () => {
        const json = asJson(readMessage(message), 'A message');
        checkIdentity();
        stream ??= open();
        return stream.receive(json);
      };
      turn = turn
        .then(() => attempt(answer))
        .then(() => {
          unanswered -= 1;
        });
    },
    checkIdentity: () => void attempt(checkIdentity),
    end() {
      if (idle) clearTimeout(idle);
      // Writes that came before the end still count; nobody is left to listen.
      if (kind === 'Listen') isOver = true;
      stream?.end();
    },
  };
}
