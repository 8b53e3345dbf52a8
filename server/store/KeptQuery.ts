import { type CompiledQuery, compileQuery } from './queries';
import { Recent } from './Recent';
import { digestOf } from './tokens';

/**
 * Letters. Thousands of queries are at hand as they were compiled: those that were asked last, by digests of their texts. The
 * engine tells long texts apart by their length alone, and would compare each with all others, letter by letter.
 */
const MOST_LETTERS = 3_000_000;
/** What a short one takes beside its text. */
const EMPTY = 300;
const compiled = new Recent<{ query: CompiledQuery; letters: number }>(MOST_LETTERS, ({ letters }) => letters);

/** Thousands listen, and few of them to what is just changing. As text, a query takes a fifth of the memory. */
export class KeptQuery {
  private readonly text: string;
  private readonly digest: string;

  constructor(query: CompiledQuery) {
    this.text = JSON.stringify(query);
    this.digest = digestOf(this.text);
    this.keep(query);
  }

  get query(): CompiledQuery {
    return compiled.get(this.digest)?.query ?? this.keep(compileQuery(JSON.parse(this.text)));
  }

  private keep(query: CompiledQuery): CompiledQuery {
    compiled.set(this.digest, { query, letters: this.text.length + EMPTY });
    return query;
  }
}
