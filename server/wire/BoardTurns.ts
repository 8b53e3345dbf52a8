import { Recent } from '../store/Recent';

/** Milliseconds. Whoever has the turn hears what stands there and sends theirs anew, which takes phones that long. */
const LONGEST = 1000;
/** Of who lets one pass, so that nobody keeps others waiting by it. */
const PAUSE = 30_000;
/** People who have let one pass. */
const MOST_KNOWN = 10_000;
/** Of the time that a network has had, after each turn: who comes new doesn't make up for all that others had before. */
const REMEMBERED = 0.9;

interface Saver {
  person: string;
  network: string;
}

interface Turn extends Saver {
  next: Saver[];
  over: Promise<void>;
  end: () => void;
}

/**
 * A whiteboard is one text, and who saves it has to know what stands there. Who is far away is always overtaken by who
 * is near, and all are by a member who writes without end. So whoever was overtaken has a turn, in which others wait. The
 * next one is of the network that has had the least time: a member may have brought a dozen accounts along, each of which
 * takes all of its turn.
 */
export class BoardTurns {
  private readonly turns = new Map<string, Turn>();
  private readonly idle = new Recent<number>(MOST_KNOWN, () => 1);

  /** Who has something to write there stands in the same line. */
  async wait(board: string, saver: Saver): Promise<void> {
    for (let turn = this.turns.get(board); turn && turn.person !== saver.person; turn = this.turns.get(board)) {
      queue(turn, saver);
      await turn.over;
    }
  }

  noteOvertaken(board: string, saver: Saver): void {
    const turn = this.turns.get(board);
    if ((this.idle.get(saver.person) ?? 0) > performance.now()) this.noteDone(board, saver);
    else if (!turn) this.begin(board, [saver]);
    else if (turn.person !== saver.person) queue(turn, saver);
  }

  noteDone(board: string, { person }: Saver): void {
    const turn = this.turns.get(board);
    if (turn?.person === person) turn.end();
  }

  /** `had`: how many milliseconds each network has had since somebody began to wait. */
  private begin(board: string, waiting: Saver[], had = new Map<string, number>()): void {
    const timeOf = ({ network }: Saver) => had.get(network) ?? 0;
    const [saver, ...next] = waiting.sort((a, b) => timeOf(a) - timeOf(b));
    if (!saver) return void this.turns.delete(board);
    const start = performance.now();
    let tellOver = () => {};
    const over = new Promise<void>((resolve) => {
      tellOver = resolve;
    });
    const end = () => {
      clearTimeout(timer);
      had.set(saver.network, timeOf(saver) + performance.now() - start);
      for (const [network, time] of had) had.set(network, REMEMBERED * time);
      this.begin(board, turn.next, had);
      tellOver();
    };
    const timer = setTimeout(() => {
      this.idle.set(saver.person, performance.now() + PAUSE);
      end();
    }, LONGEST).unref();
    const turn: Turn = { ...saver, next, over, end };
    this.turns.set(board, turn);
  }
}

function queue({ next }: Turn, saver: Saver): void {
  if (!next.some(({ person }) => person === saver.person)) next.push(saver);
}
