import { Recent } from '../store/Recent';

/** Milliseconds. Whoever has the turn hears what stands there and sends theirs anew, which takes phones that long. */
const LONGEST = 1000;
/** Of who lets one pass, so that nobody keeps others waiting by it. */
const PAUSE = 30_000;
/** People who have let one pass. */
const MOST_KNOWN = 10_000;

interface Turn {
  person: string;
  next: string[];
  over: Promise<void>;
  end: () => void;
}

/**
 * A whiteboard is one text, and who saves it has to know what stands there. Who is far away is always overtaken by who
 * is near, and all are by a member who writes without end. So whoever was overtaken has a turn, in which others wait.
 */
export class BoardTurns {
  private readonly turns = new Map<string, Turn>();
  private readonly idle = new Recent<number>(MOST_KNOWN, () => 1);

  /** Who has something to write there stands in the same line. */
  async wait(board: string, person: string): Promise<void> {
    for (let turn = this.turns.get(board); turn && turn.person !== person; turn = this.turns.get(board)) {
      if (!turn.next.includes(person)) turn.next.push(person);
      await turn.over;
    }
  }

  noteOvertaken(board: string, person: string): void {
    const turn = this.turns.get(board);
    if ((this.idle.get(person) ?? 0) > performance.now()) this.noteDone(board, person);
    else if (!turn) this.begin(board, [person]);
    else if (turn.person !== person && !turn.next.includes(person)) turn.next.push(person);
  }

  noteDone(board: string, person: string): void {
    const turn = this.turns.get(board);
    if (turn?.person === person) turn.end();
  }

  private begin(board: string, [person, ...next]: string[]): void {
    if (person === undefined) return void this.turns.delete(board);
    let tellOver = () => {};
    const over = new Promise<void>((resolve) => {
      tellOver = resolve;
    });
    const end = () => {
      clearTimeout(timer);
      this.begin(board, turn.next);
      tellOver();
    };
    const timer = setTimeout(() => {
      this.idle.set(person, performance.now() + PAUSE);
      end();
    }, LONGEST).unref();
    const turn: Turn = { person, next, over, end };
    this.turns.set(board, turn);
  }
}
