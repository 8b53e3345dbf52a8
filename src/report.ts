/**
 * Leaves a trace of a failure that the code can't answer. `what` says in a few words what was being done: "saving a
 * task". The person is told elsewhere, in words of the product.
 */
export function report(error: unknown, what: string): void {
  console.error(`Failed: ${what}`, error);
}
