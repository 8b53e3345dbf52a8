import { plainText, type TextRun } from '@/data/rules/richText';
import { withFewTurns } from '@/kit/rules/withFewTurns';

interface Piece extends TextRun {
  x: number;
  width: number;
}

export interface TextLine {
  pieces: Piece[];
  width: number;
}

const ASIAN = '\\u2e80-\\u9fff\\uac00-\\ud7af\\uff00-\\uffef';
/** Browsers may break a line after spaces and hyphens, and around each letter of East Asia. */
const WORDS = new RegExp(`\\n|[^\\S\\n]+|[${ASIAN}]|[^\\s${ASIAN}-]*-+|[^\\s${ASIAN}-]+`, 'gu');
const ENDS_INSIDE_WORD = new RegExp(`[^\\s${ASIAN}-]$`, 'u');
const BEGINS_WORD = new RegExp(`^[\\s${ASIAN}]`, 'u');

/** As people see them: a family is one, and so is a flag. */
const letters = new Intl.Segmenter();

/** As a browser finds it for `dir="auto"`: the first letter says. */
export const isRightToLeft = (text: string): boolean => /^\P{L}*(?=\p{L})[\u0590-\u08ff\ufb1d-\ufefc]/u.test(text);

/** Breaks lines as browsers do, so that a text stays as it is when its editor opens over it. */
export function layOutText(
  runs: readonly TextRun[],
  room: number,
  measure: (text: string, marks: string) => number,
): TextLine[] {
  const lines: TextLine[] = [{ pieces: [], width: 0 }];
  const line = () => lines.at(-1) as TextLine;
  const add = (text: string, marks: string, width: number) => {
    const { pieces, width: x } = line();
    const last = pieces.at(-1);
    if (last?.marks === marks) {
      last.text += text;
      last.width += width;
    } else pieces.push({ text, marks, x, width });
    line().width += width;
  };
  const begin = () => lines.push({ pieces: [], width: 0 });

  for (const word of wordsOf(painted(runs))) {
    const widths = word.map(({ text, marks }) => measure(text, marks));
    const width = widths.reduce((sum, each) => sum + each, 0);
    const first = word[0]?.text ?? '';
    if (first === '\n') {
      begin();
      continue;
    }
    // Spaces at the end of a line hang over.
    const isSpace = !first.trim();
    if (!isSpace && line().width && line().width + width > room + 0.01) begin();
    if (isSpace || width <= room) word.forEach(({ text, marks }, i) => void add(text, marks, widths[i] ?? 0));
    else {
      // Longer than a line.
      for (const { text, marks } of word) {
        for (const { segment: letter } of letters.segment(text)) {
          const letterWidth = measure(letter, marks);
          if (line().width && line().width + letterWidth > room) begin();
          add(letter, marks, letterWidth);
        }
      }
    }
  }
  for (const each of lines) trimEnd(each, measure);
  return lines;
}

/** From one script to another, in one text. A long list with flags or in two languages has hundreds. */
export const MOST_TURNS = 500;

function painted(runs: readonly TextRun[]): readonly TextRun[] {
  const words = plainText(runs);
  const shown = withFewTurns(words, MOST_TURNS);
  return shown === words ? runs : [{ text: shown, marks: '' }];
}

/** A word may change its look in the middle. */
function wordsOf(runs: readonly TextRun[]): TextRun[][] {
  const words: TextRun[][] = [];
  let last = ' ';
  for (const { text, marks } of runs) {
    for (const part of text.match(WORDS) ?? []) {
      const goesOn = words.length > 0 && ENDS_INSIDE_WORD.test(last) && !BEGINS_WORD.test(part);
      if (goesOn) words.at(-1)?.push({ text: part, marks });
      else words.push([{ text: part, marks }]);
      last = part;
    }
  }
  return words;
}

function trimEnd(line: TextLine, measure: (text: string, marks: string) => number): void {
  const last = line.pieces.at(-1);
  if (!last || !/\s$/.test(last.text)) return;
  const text = last.text.trimEnd();
  line.width -= last.width;
  if (text) {
    last.text = text;
    last.width = measure(text, last.marks);
    line.width += last.width;
  } else {
    line.pieces.pop();
    trimEnd(line, measure);
  }
}
