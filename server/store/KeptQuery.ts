import { type CompiledQuery, compileQuery } from './queries';
import { Recent } from './Recent';

/** Letters. Thousands of queries are at hand as they were compiled: those that were asked last, by their texts. */
const MOST_LETTERS = 3_000_000;
/** What a short one takes beside its text. */
const EMPTY = 300;
const compiled = new Recent<{ query: CompiledQuery; letters: number }>(MOST_LETTERS, ({ letters }) => letters);

function keep(text: string, query: CompiledQuery): CompiledQuery {
  compiled.set(text, { query, letters: text.length + EMPTY });
  return query;
}

/** Thousands listen, and few of them to what is just changing. As text, a query takes a fifth of the memory. */
export class KeptQuery {
  private readonly text: string;

  constructor(query: CompiledQuery) {
    this.text = JSON.stringify(query);
    keep(this.text, query);
  }

  get query(): CompiledQuery {
    return compiled.get(this.text)?.query ?? keep(this.text, compileQuery(JSON.parse(this.text)));
  }
}
