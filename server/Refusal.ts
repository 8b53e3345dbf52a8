/** An expected failure with its HTTP status. Every protocol writes it in its own form. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}
