import { Share } from '../Share';

/** The largest text, if every letter of it had to be escaped. */
const MOST_LENGTH = 24 * 1024 * 1024;

/** Clients cut long messages into frames and send their number first. */
export class FrameJoiner {
  private missing = 0;
  private parts: string[] = [];
  private length = 0;
  private readonly share: Share;

  constructor(network: string, giveUp: () => void) {
    this.share = new Share(network, giveUp);
  }

  /** The whole message once its last frame is there. */
  take(frame: string): string | undefined {
    if (!this.missing) {
      // A lone "0" keeps the connection open.
      if (!/^\d{1,6}$/.test(frame)) return frame;
      this.missing = Number(frame);
      this.parts = [];
      this.length = 0;
      return undefined;
    }
    this.parts.push(frame);
    this.length += frame.length;
    if (this.length > MOST_LENGTH || !this.share.hold(this.length)) throw new RangeError('The message is too long');
    this.missing -= 1;
    if (this.missing) return undefined;
    const message = this.parts.join('');
    this.end();
    return message;
  }

  end(): void {
    this.parts = [];
    this.share.hold(0);
  }
}
