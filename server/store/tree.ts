/** The realtime tree: texts, numbers, booleans and maps of them under paths such as "task_comments/g1/t1". */
export interface Tree {
  /** Null when there is nothing. */
  get(path: string): unknown;
  /** Sets all values, or none; null removes. Listeners are told once it is stored. */
  update(values: Record<string, unknown>): void;
}
