import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import { Share } from '../Share';
import { askerIn, networkOfAsker } from '../store/FairLine';
import { shortTurn } from '../store/slices';
import { PORTION, untilTaken } from '../systemRoom';

/** Bytes. After each the client is asked for a sign of life, which on a slow line would else come only after a whole whiteboard. */
const PART = 128 * 1024;
/** Bytes that are on their way when the next news follow. With a proxy between, the system takes megabytes: seconds of a slow line. */
const MOST_UNREAD = 2 * PART;
/** Milliseconds. Who sends something long themselves can't say before that has gone what they have read. */
const PATIENCE = 5000;
const MOST_UNSENT = 64 * 1024 * 1024;
/** Letters of memory that a text takes beside its own until it is sent. Anybody may ask for a million of the shortest. */
const EACH = 300;
/** Where all stand who are sent something long: hundreds may look at one whiteboard, and people elsewhere would wait for each. */
const LONG = 'long texts';

/** What many are sent is kept once. It counts for one of them, and for the next when that one has it. */
export class SharedText {
  private readonly readers = new Set<Share>();

  constructor(readonly text: Buffer) {}

  /** False: there is no room for it. */
  beginFor(reader: Share): boolean {
    this.readers.add(reader);
    return this.count();
  }

  endFor(reader: Share): void {
    this.readers.delete(reader);
    reader.hold(0);
    this.count();
  }

  private count(): boolean {
    const [first] = this.readers;
    return !first || first.size > 0 || first.hold(this.text.length);
  }
}

interface Waiting {
  text: Buffer;
  done: () => void;
}

/**
 * To one client. What is long goes in parts, each once the one before has gone: the system takes megabytes at a time, and
 * everybody would wait while hundreds are sent a large whiteboard. So does what is short once much of it is on its way.
 */
export class ClientLine {
  private readonly waiting: Waiting[] = [];
  private sending: Promise<void> | undefined;
  private count = 0;
  private bytes = 0;
  /** Bytes since it was asked for a sign of life. */
  private sentSince = 0;
  private sent = 0;
  /** As far as the client has said so. */
  private read = 0;
  /** What it was sent until then isn't waited for. */
  private unsaid = 0;
  /** Bytes of long texts that may not have been read. */
  private untaken = 0;

  /** `asker`: who reads it by now. `noteGone`: it takes less than before. */
  constructor(
    private readonly socket: WebSocket,
    public asker: string,
    private readonly noteGone: () => void,
  ) {}

  /** Letters of memory beside the texts. */
  get size(): number {
    return this.count * EACH;
  }

  /** Ends when nothing long is on its way. */
  get whenFree(): Promise<void> | undefined {
    return this.sending;
  }

  /** Ends when the client has read most of what it was sent, or `goOn` is called. `isSending`: it can't say so yet. */
  whenRead(isSending: () => boolean): Promise<void> | undefined {
    // Whoever has never answered may be unable to.
    if (!this.read || this.unread <= MOST_UNREAD) return undefined;
    return new Promise((done) => {
      const wait = () =>
        setTimeout(() => {
          // Or each of the next news would wait as long. To others, on the slowest lines, they would come later and later.
          if (isSending()) this.unsaid = this.sent;
          this.goOn();
        }, PATIENCE);
      let timer = wait();
      this.waitOn = () => {
        clearTimeout(timer);
        timer = wait();
      };
      this.goOn = () => {
        clearTimeout(timer);
        this.waitOn = () => {};
        done();
      };
    });
  }
  goOn = () => {};
  private waitOn = () => {};

  private get unread(): number {
    return this.sent - Math.max(this.read, this.unsaid);
  }

  /** `answer`: of a client that was asked for a sign of life. */
  noteRead(answer: string): void {
    const read = Number(answer);
    if (read > this.read && read <= this.sent) {
      this.read = read;
      this.waitOn();
    }
    if (this.unread <= MOST_UNREAD) this.goOn();
  }

  /** False: there is no room for it. */
  send(shared: SharedText): boolean {
    const { text } = shared;
    const reader = new Share(this.asker, () => this.socket.terminate());
    const hasRoom = shared.beginFor(reader);
    this.count += 1;
    this.bytes += text.length;
    const done = () => {
      this.count -= 1;
      this.bytes -= text.length;
      shared.endFor(reader);
      this.noteGone();
    };
    if (!this.sending && this.bytes <= PART) {
      this.sendPart(text, done);
    } else {
      this.waiting.push({ text, done });
      this.sending ??= this.sendWaiting();
    }
    return hasRoom && this.bytes <= MOST_UNSENT;
  }

  private async sendWaiting(): Promise<void> {
    for (let next = this.waiting.shift(); next; next = this.waiting.shift()) {
      await this.sendInParts(next.text).catch(() => this.socket.terminate());
      next.done();
    }
    this.sending = undefined;
  }

  private async sendInParts(text: Buffer): Promise<void> {
    const parts = partsOf(text);
    if (parts.length > 1) this.sendPart(`${parts.length}`);
    for (const part of parts) {
      if (part.length > PART / 2) await shortTurn(askerIn(LONG, networkOfAsker(this.asker)));
      if (this.socket.readyState !== this.socket.OPEN) return;
      await new Promise<void>((gone) => this.sendPart(part, gone));
      this.untaken += part.length;
      if (this.untaken < PORTION) continue;
      this.untaken = 0;
      const { _socket: line } = this.socket as unknown as { _socket?: Socket };
      if (line) await untilTaken(line);
    }
  }

  private sendPart(part: Buffer | string, gone?: () => void): void {
    this.socket.send(part, { binary: false }, gone);
    this.sent += part.length;
    this.sentSince += part.length;
    if (this.sentSince < PART / 2) return;
    this.sentSince = 0;
    this.socket.ping(`${this.sent}`);
  }
}

function partsOf(text: Buffer): Buffer[] {
  const parts: Buffer[] = [];
  for (let start = 0; start < text.length; ) {
    let end = Math.min(start + PART, text.length);
    // Each part is a text of its own, and no letter may be cut.
    while (((text[end] ?? 0) & 0xc0) === 0x80) end -= 1;
    parts.push(text.subarray(start, end));
    start = end;
  }
  return parts;
}
