import type { ServerResponse } from 'node:http';
import { keepWithinRoom } from '../http';
import { isRoomScarce, Share } from '../Share';
import { lengthOf, type PostedMessage } from './postedMessages';

/** What lies behind a channel. */
export interface Stream {
  receive(message: PostedMessage): void;
  /** About how many letters it keeps as long as it goes on. */
  readonly size: number;
  /** Called now and then, as long as the client is there. */
  checkIdentity(): void;
  end(): void;
  /** Others need the room of what still waits for an answer. */
  giveUp(): void;
}

interface Outgoing {
  id: number;
  text: string;
}

const NOOP = '["noop"]';

const KEEP_ALIVE = 25_000;
/** A lost connection is made good within this time, or the stream is over. On the worst lines a long response arrives for minutes. */
const MOST_SILENCE = 5 * 60_000;
/** Clients keep the whole text of a response, and go through it anew with each piece that comes. */
const MOST_OF_RESPONSE = 1_000_000;
/** For who comes back without having confirmed anything: their line is bad, or they ask for the same hundreds of times. */
const MOST_SENT_AGAIN = 50_000;
/** After that much the client connects anew, which confirms what has come: until then it is kept. */
const MOST_UNCONFIRMED = 250_000;
/** While thousands come at once. It takes each of them some more time. */
const MOST_WHILE_SCARCE = 50_000;
const MOST_KEPT = 64_000_000;
/**
 * Letters of memory that a channel takes without any message. It needs no connection of its own, so nothing else limits
 * how many there are.
 */
const EMPTY = 10_000;
/** Letters of memory that a message takes beside its own until it is confirmed. */
const UNCONFIRMED = 70;
/** Messages may overtake each other by so many numbers, */
const MOST_AHEAD = 10_000;
/** and by so many letters. Clients wait for an answer before they send more, so it is seldom more than a few. */
const MOST_WAITING = 4_000_000;

/**
 * Letters. For each longer text the engine has the system find memory, which takes many times as long as to write it: where hundreds
 * open the same full folder, everybody would wait for that.
 */
const MOST_OF_PIECE = 100_000;

function inPieces(messages: readonly string[]): string[][] {
  const pieces: string[][] = [];
  let letters = Number.POSITIVE_INFINITY;
  for (const message of messages) {
    letters += message.length;
    if (letters > MOST_OF_PIECE) {
      pieces.push([]);
      letters = message.length;
    }
    pieces.at(-1)?.push(message);
  }
  return pieces;
}

/**
 * Milliseconds, for all channels together, until others come in between: everybody in a folder may hear of the same long
 * record at the same moment, or one person come back for it on hundreds of lines.
 */
const MOST_AT_A_TIME = 20;
/** Letters. Who has no more to send waits for nobody, or each change would take seconds while others get long records. */
const SHORT = 10_000;
/** Who has begun to wait earlier comes first. */
const inTurn = new Set<BrowserChannel>();

function flushInTurn(): void {
  const end = performance.now() + MOST_AT_A_TIME;
  try {
    for (const channel of inTurn) {
      if (channel.hasMuchToSend && performance.now() > end) continue;
      inTurn.delete(channel);
      channel.flush();
    }
  } finally {
    if (inTurn.size) setImmediate(flushInTurn);
  }
}

/**
 * One stream between a client and this process: messages come up in numbered POSTs and go down in the
 * response of one long GET after the other. Either side may lose a connection without losing a message.
 */
export class BrowserChannel {
  private stream: Stream | null = null;
  private nextIncoming = 0;
  private readonly incoming = new Map<number, PostedMessage>();
  private waitingLength = 0;
  private readonly share: Share;
  private isOpened = false;

  private lastId = 0;
  /** Sent or not, but not yet acknowledged. */
  private outgoing: Outgoing[] = [];
  private outgoingLength = 0;
  private sentId = 0;
  /** Of what was sent. There may be a million messages, and nobody looks through them for each request. */
  private sentLength = 0;
  private back: ServerResponse | null = null;
  connectedSince = 0;
  /** POSTs of which more is still to come. */
  arriving = 0;
  /** Names the six connections to a host that all tabs of a browser share; other clients have as many as they like. */
  pool: string | undefined;
  /** Who has signed in. Only what opens it says so. */
  person: string | undefined;
  private isLongPolling = false;
  /** Something of what was sent has been confirmed since the client came back last. */
  private isHearing = true;
  /** Letters of this response. */
  private most = MOST_OF_RESPONSE;
  private written = 0;

  private readonly keepAlive: NodeJS.Timeout;
  private silence: NodeJS.Timeout | undefined;
  private isEnded = false;

  constructor(
    readonly id: string,
    asker: string,
    private readonly onEnd: () => void,
  ) {
    this.share = new Share(asker, () => this.giveWay());
    this.keepAlive = setInterval(() => this.breathe(), KEEP_ALIVE).unref();
    this.awaitReturn();
  }

  attach(stream: Stream): void {
    this.stream = stream;
  }

  // Up

  /** The messages of the opening POST wait for the first GET: a long answer would hold up that response's start. */
  receive(first: number, messages: PostedMessage[]): void {
    if (this.isEnded) return;
    for (const [i, message] of messages.entries()) {
      const number = first + i;
      if (number < this.nextIncoming || number >= this.nextIncoming + MOST_AHEAD || this.incoming.has(number)) continue;
      this.incoming.set(number, message);
      this.waitingLength += lengthOf(message);
    }
    if (this.isOpened) this.takeIncoming();
    if (this.waitingLength > MOST_WAITING || !this.hasRoom()) this.end();
  }

  private takeIncoming(): void {
    while (!this.isEnded && this.incoming.has(this.nextIncoming)) {
      const message = this.incoming.get(this.nextIncoming) as PostedMessage;
      this.incoming.delete(this.nextIncoming);
      this.waitingLength -= lengthOf(message);
      this.nextIncoming += 1;
      this.stream?.receive(message);
    }
    this.hasRoom();
  }

  /** Asked whenever something has come or gone, also once the channel has ended: writes from before are still answered. */
  hasRoom(): boolean {
    const down = this.outgoingLength + this.outgoing.length * UNCONFIRMED + (this.back?.writableLength ?? 0);
    const own = this.isEnded ? 0 : EMPTY + this.waitingLength + down;
    return this.share.hold(own + (this.stream?.size ?? 0));
  }

  /** Of memory, at most. */
  get bytes(): number {
    return 2 * this.share.size;
  }

  /** What a POST is answered with: is there a way back, the last message sent, and how much is not acknowledged. */
  get state(): [number, number, number] {
    return [this.back ? 1 : 0, this.sentId, this.sentLength];
  }

  // Down

  /** `json` is one message, as text. */
  send(json: string): void {
    this.push(`[${json}]`);
  }

  private push(text: string): void {
    if (this.isEnded) return;
    this.lastId += 1;
    this.outgoing.push({ id: this.lastId, text });
    this.outgoingLength += text.length;
    this.flushSoon();
  }

  /** All that one event sets off leaves in one piece. */
  private flushSoon(): void {
    if (!inTurn.size) setImmediate(flushInTurn);
    inTurn.add(this);
  }

  acknowledge(id: number): void {
    const heard = Math.min(id, this.sentId);
    const at = this.outgoing.findIndex((each) => each.id > heard);
    const confirmed = this.outgoing.splice(0, at < 0 ? this.outgoing.length : at);
    this.isHearing ||= confirmed.length > 0;
    const length = confirmed.reduce((sum, { text }) => sum + text.length, 0);
    this.outgoingLength -= length;
    this.sentLength -= length;
    this.hasRoom();
  }

  /** Ids have no gaps, so this also tells the place of every other message. */
  private get firstKept(): number {
    return this.outgoing[0]?.id ?? this.lastId + 1;
  }

  openBack(response: ServerResponse, acknowledged: number, isLongPolling: boolean): void {
    this.acknowledge(acknowledged);
    this.endBack();
    clearTimeout(this.silence);
    this.back = response;
    this.connectedSince = performance.now();
    this.isLongPolling = isLongPolling;
    this.most = this.isHearing ? MOST_OF_RESPONSE : MOST_SENT_AGAIN;
    this.isHearing = !this.outgoing.length;
    this.written = 0;
    this.sentId = this.firstKept - 1;
    this.sentLength = 0;
    response.writeHead(200, {
      'content-type': 'text/plain; charset=utf-8',
      'cache-control': 'no-cache, no-store',
    });
    response.on('drain', () => this.hasRoom());
    response.on('close', () => {
      if (this.back !== response) return;
      this.back = null;
      this.awaitReturn();
    });
    // A client that hears nothing at first takes the line for one that holds answers back.
    if (this.outgoing.length || isLongPolling) this.flushSoon();
    else this.push(NOOP);
    if (this.isOpened) return;
    this.isOpened = true;
    setImmediate(() => this.takeIncoming());
  }

  flush(): void {
    while (this.back && this.sentId < this.lastId) {
      const ready: string[] = [];
      let size = 0;
      for (let at = this.sentId + 1 - this.firstKept; at < this.outgoing.length; at++) {
        const { id, text } = this.outgoing[at] as Outgoing;
        if (size && this.written + size + text.length > this.most) break;
        ready.push(`[${id},${text}]`);
        size += text.length;
        this.sentId = id;
      }
      this.sentLength += size;
      for (const piece of inPieces(ready)) {
        const chunk = `[${piece.join(',')}]`;
        this.back.write(`${chunk.length}\n${chunk}`);
      }
      this.written += size;
      const isMuch = this.written >= (isRoomScarce() ? MOST_WHILE_SCARCE : MOST_UNCONFIRMED);
      if (this.isLongPolling || isMuch || this.sentId < this.lastId) this.endBack();
    }
    if (this.outgoingLength > MOST_KEPT || !this.hasRoom()) this.end();
  }

  /** The client opens another way back at once. What waits for its turn leaves before that. */
  yieldConnection(): void {
    if (!this.back || inTurn.has(this)) return;
    this.push(NOOP);
    this.flush();
    this.endBack();
  }

  get hasMuchToSend(): boolean {
    return this.outgoingLength - this.sentLength > SHORT;
  }

  /** More than a response holds is on its way, so the client confirms something soon. */
  get isFull(): boolean {
    return this.outgoingLength > 2 * MOST_UNCONFIRMED;
  }

  get isConnected(): boolean {
    return this.back !== null;
  }

  /** The client has confirmed every message; those without content it may miss. */
  get isHeard(): boolean {
    return this.outgoing.every(({ text }) => text === NOOP);
  }

  private endBack(): void {
    const { back } = this;
    this.back = null;
    if (!back) return;
    back.end();
    keepWithinRoom(back);
    this.awaitReturn();
  }

  private breathe(): void {
    if (!this.back) return;
    this.stream?.checkIdentity();
    // Connecting anew, the client confirms what came. Else a quiet one would never let go of its first answers.
    if (this.isHeard) this.push(NOOP);
    else this.yieldConnection();
  }

  // End

  private awaitReturn(): void {
    clearTimeout(this.silence);
    if (!this.isEnded) this.silence = setTimeout(() => this.end(), MOST_SILENCE).unref();
  }

  /** Tells the client that nothing is wrong; it opens a new channel when it needs one. */
  close(): void {
    this.push('["close"]');
    this.flush();
    this.end();
  }

  /** Others need the room of all that is kept for it. */
  giveWay(): void {
    this.end();
    this.stream?.giveUp();
    this.hasRoom();
  }

  end(): void {
    if (this.isEnded) return;
    this.isEnded = true;
    clearInterval(this.keepAlive);
    clearTimeout(this.silence);
    this.incoming.clear();
    this.outgoing = [];
    this.waitingLength = 0;
    this.outgoingLength = 0;
    this.endBack();
    this.stream?.end();
    this.hasRoom();
    this.onEnd();
  }
}
