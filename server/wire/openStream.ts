import { inLine } from '../inLine';
import { HeldResult } from '../store/HeldResult';
import { begin } from '../store/slices';
import type { BrowserChannel, Stream } from './BrowserChannel';
import { asJson, type Json, toFailure } from './firestoreForms';
import { lengthOf, type PostedMessage, readMessage } from './postedMessages';

/** An idle write channel holds one of the few connections that a browser has. It ends after two such pauses. */
const WRITE_PAUSE = 750;

/** Of one person's streams so many are answered at once. Writes wait for the disk, and share its commits. */
const MOST_AT_ONCE = { Listen: 2, Write: 6 };

/** One of the two streams of the document database. */
export interface DocumentStream {
  /** `held`: for the message, and what is found for it. */
  receive(message: Json, held: HeldResult): void | Promise<void>;
  /** About how many letters it keeps. */
  readonly size: number;
  end(): void;
}

interface Beginning {
  kind: 'Listen' | 'Write';
  /** Anybody may open as many channels as they like, and ask for much in each: all of one person stand in line. */
  person: string;
  asker: string;
  /** Called with the first message. */
  open(): DocumentStream;
  /** Throws when the client's ID token holds no longer. */
  checkIdentity(): void;
}

/** Puts a stream on a channel. */
export function openStream(channel: BrowserChannel, { kind, person, asker, open, checkIdentity }: Beginning): Stream {
  let stream: DocumentStream | undefined;
  let isOver = false;
  /** Each waits until the one before it was answered. */
  let unanswered: PostedMessage[] = [];
  let isAnswering = false;
  /** Letters of those messages. */
  let waiting = 0;
  let hasGreeted = false;
  let idle: NodeJS.Timeout | undefined;

  /**
   * A client that missed an answer would write again on its next channel. So the first pause only makes it
   * connect anew, which tells what it has heard.
   */
  function closeIdle(): void {
    if (unanswered.length || channel.arriving) {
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

  async function answer(message: PostedMessage): Promise<void> {
    const held = new HeldResult(asker);
    try {
      const json = asJson(await readMessage(message, held), 'A message');
      // Nobody would end what is opened now.
      if (isOver) return;
      checkIdentity();
      stream ??= open();
      await stream.receive(json, held);
    } finally {
      held.letGo();
    }
  }

  async function answerNext(): Promise<void> {
    await attempt(async () => {
      await begin(asker, lengthOf(unanswered[0] ?? ''));
      const [next] = unanswered;
      if (next !== undefined) await answer(next);
    });
    // It may have been given up meanwhile, with all others.
    const answered = unanswered.shift();
    if (answered !== undefined) waiting -= lengthOf(answered);
    channel.hasRoom();
  }

  async function answerAll(): Promise<void> {
    isAnswering = true;
    // One for each channel, and these are counted.
    const places = { atOnce: MOST_AT_ONCE[kind], waiting: Number.POSITIVE_INFINITY };
    while (unanswered.length) await inLine(`${kind} ${person}`, answerNext, places);
    isAnswering = false;
  }

  function giveUp(): void {
    isOver = true;
    unanswered = [];
    waiting = 0;
  }

  return {
    receive(message) {
      // Clients open one for something to write, which takes minutes on a slow line: cut off before, they would begin anew for ever.
      if (kind === 'Write' && hasGreeted) idle = idle?.refresh() ?? setTimeout(closeIdle, WRITE_PAUSE).unref();
      hasGreeted = true;
      unanswered.push(message);
      waiting += lengthOf(message);
      if (!isAnswering) void answerAll();
    },
    get size() {
      return waiting + (isOver ? 0 : (stream?.size ?? 0));
    },
    checkIdentity: () => void attempt(checkIdentity),
    end() {
      clearTimeout(idle);
      // Writes that came before the end still count; nobody is left to listen.
      if (kind === 'Listen') giveUp();
      stream?.end();
    },
    giveUp,
  };
}
