import { TOO_MANY } from '@/data/rules/refusals';

export type DocumentFailure =
  | 'INVALID_ARGUMENT'
  | 'NOT_FOUND'
  | 'ALREADY_EXISTS'
  | 'PERMISSION_DENIED'
  | 'UNAUTHENTICATED'
  | 'FAILED_PRECONDITION'
  | 'ABORTED'
  | 'RESOURCE_EXHAUSTED'
  | 'UNAVAILABLE'
  | 'UNIMPLEMENTED';

/** Why the document database did nothing. Protocols turn the reason into their own codes. */
export class DocumentError extends Error {
  constructor(
    readonly reason: DocumentFailure,
    message: string,
  ) {
    super(message);
  }
}

/** Not as "RESOURCE_EXHAUSTED": on that answer the client would repeat the write for ever and hold back all that follow it. */
export const tooManyOfThese = (): DocumentError => new DocumentError('PERMISSION_DENIED', TOO_MANY);

export const refusedRead = (): DocumentError =>
  new DocumentError('PERMISSION_DENIED', 'Missing or insufficient permissions.');

export const invalid = (message: string): DocumentError => new DocumentError('INVALID_ARGUMENT', message);
