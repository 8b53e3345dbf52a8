import { type CompiledQuery, compileQuery } from './queries';
import { Recent } from './Recent';

/** So many are at hand as they were compiled: those that were asked last, by their texts. */
const compiled = new Recent<CompiledQuery>(5000, () => 1);

/** Thousands listen, and few of them to what is just changing. As text, a query takes a fifth of the memory. */
export class KeptQuery {
  private readonly text: string;

  constructor(query: CompiledQuery) {
    this.text = JSON.stringify(query);
    compiled.set(this.text, query);
  }

  get query(): CompiledQuery {
    const known = compiled.get(this.text);
    if (known) return known;
    const query = compileQuery(JSON.parse(this.text));
    compiled.set(this.text, query);
    return query;
  }
}
