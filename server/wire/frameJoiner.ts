import { Share } from '../Share';

/** The largest text, if every letter of it had to be escaped. */
const MOST_LENGTH = 24 * 1024 * 1024;
/** Letters of memory that a frame takes beside its own. A message may come in a million. */
const EMPTY = 20;

export interface SentMessage {
  /** Not joined yet: for a long one that is work, and many may end at the same moment. */
  frames: string[];
  /** Letters of memory. */
  size: number;
}

/** Clients cut long messages into frames and send their number first. */
export class FrameJoiner {
  private missing = 0;
  private parts: string[] = [];
  private length = 0;
  /** Of whole messages. */
  private unanswered = 0;
  private isOver = false;
  readonly share: Share;

  constructor(asker: string, giveUp: () => void) {
    this.share = new Share(asker, giveUp);
  }

  /** Letters of memory. */
  get size(): number {
    return this.share.size;
  }

  /** The whole message once its last frame is there. It counts until it is answered, as it may wait for long. */
  take(frame: string): SentMessage | undefined {
    if (!this.missing) {
      // A lone "0" keeps the connection open.
      if (!/^\d{1,6}$/.test(frame)) return this.whole([frame], frame.length);
      this.missing = Number(frame);
      this.parts = [];
      this.length = 0;
      return undefined;
    }
    this.parts.push(frame);
    this.length += frame.length;
    if (this.length > MOST_LENGTH || !this.hasRoom()) throw new RangeError('The message is too long');
    this.missing -= 1;
    if (this.missing) return undefined;
    const { parts, length } = this;
    this.parts = [];
    this.length = 0;
    return this.whole(parts, length);
  }

  noteAnswered({ size }: SentMessage): void {
    this.unanswered -= size;
    this.hasRoom();
  }

  end(): void {
    this.isOver = true;
    this.parts = [];
    this.hasRoom();
  }

  private whole(frames: string[], letters: number): SentMessage {
    const size = letters + frames.length * EMPTY;
    this.unanswered += size;
    this.hasRoom();
    return { frames, size };
  }

  private hasRoom(): boolean {
    return this.share.hold(this.isOver ? 0 : this.length + this.parts.length * EMPTY + this.unanswered);
  }
}
