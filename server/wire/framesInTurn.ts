import type { WebSocket } from 'ws';
import { Share } from '../Share';

/** Of one network, in a round of the event loop. Each takes up to a tenth of a millisecond, and there are thousands of rounds in a second. */
const MOST_IN_ROUND = 10;
/** Of who has hung up. What a page says as it closes is a handful. */
const MOST_LEFT = 100;

interface Round {
  taken: number;
  waiting: (() => void)[];
}

/** Of each network that sends something in this round, or still waits. */
const rounds = new Map<string, Round>();

function goOnInTurn(network: string, goOn: () => void): void {
  if (!rounds.size) setImmediate(beginRound);
  const round = rounds.get(network) ?? { taken: 0, waiting: [] };
  rounds.set(network, round);
  if (round.taken >= MOST_IN_ROUND) return void round.waiting.push(goOn);
  round.taken += 1;
  goOn();
}

function beginRound(): void {
  for (const [network, round] of rounds) {
    const next = round.waiting.splice(0, MOST_IN_ROUND);
    round.taken = next.length;
    if (!next.length) rounds.delete(network);
    for (const goOn of next) goOn();
  }
  if (rounds.size) setImmediate(beginRound);
}

/** Bytes of memory that a part of a frame takes beside its own. Anybody may send a hundred of one letter each, and never the last. */
const PART = 400;

/** What takes the frames of a web socket apart. */
interface Receiver {
  _bufferedBytes: number;
  /** Parts of a frame that isn't whole yet, and the bytes of all of them. */
  _fragments: unknown[];
  _messageLength: number;
  /** Goes on until the next one is whole. `done`: nothing is left of what has come. */
  startLoop(done: () => void): void;
}

/**
 * Ten thousand frames fit into what is read at a time, and each is taken in a round of its own. The system hands over one new
 * connection in each: where thousands of sockets have sent such, or have hung up since, nobody else would be let in, and what they
 * left behind would fill the memory.
 */
export function takeFramesInTurn(socket: WebSocket, network: string): void {
  const { _receiver: receiver } = socket as unknown as { _receiver: Receiver };
  const takeNext = receiver.startLoop.bind(receiver);
  let left = MOST_LEFT;
  const giveUp = () => {
    left = 0;
    socket.terminate();
  };
  const share = new Share(network, giveUp);
  receiver.startLoop = (done) =>
    goOnInTurn(network, () => {
      if (socket.readyState !== socket.OPEN) left -= 1;
      if (left < 0) return done();
      takeNext(done);
      const { _bufferedBytes: unread, _fragments: parts, _messageLength: length } = receiver;
      if (!share.hold(unread + length + parts.length * PART)) giveUp();
    });
  socket.on('close', () => share.hold(0));
}
