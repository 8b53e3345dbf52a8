import { Recent } from '../store/Recent';

/** Milliseconds. Whoever has the turn hears what stands there and sends theirs anew, which takes phones that long. */
const LONGEST = 1000;
/** Of who lets one pass, so that nobody keeps others waiting by it. */
const PAUSE = 30_000;
/** People who have let one pass. */
const MOST_KNOWN = 10_000;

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
 * is near, and all are by a member who writes without end. So whoever was overtaken has a turn, in which others wait. No
 * network has two while somebody else waits: a member may have brought a dozen accounts along, each of which takes its time.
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

  private begin(board: string, waiting: Saver[], before?: Saver): void {
    const saver = waiting.find(({ network }) => network !== before?.network) ?? waiting[0];
    if (!saver) return void this.turns.delete(board);
    let tellOver = () => {};
    const over = new Promise<void>((resolve) => {
      tellOver = resolve;
    });
    const end = () => {
      clearTimeout(timer);
      this.begin(board, turn.next, saver);
      tellOver();
    };
    const timer = setTimeout(() => {
      this.idle.set(saver.person, performance.now() + PAUSE);
      end();
    }, LONGEST).unref();
    const turn: Turn = { ...saver, next: waiting.filter((each) => each !== saver), over, end };
    this.turns.set(board, turn);
  }
}

function queue({ next }: Turn, saver: Saver): void {
  if (!next.some(({ person }) => person === saver.person)) next.push(saver);
}
