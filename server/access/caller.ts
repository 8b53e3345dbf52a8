export interface Person {
  uid: string;
  email: string;
  /** The address was proven by a code or a used reset link. */
  isVerified: boolean;
}

/** Who asks, as a checked ID token tells. Null: nobody is signed in. */
export type Caller = Person | null;

export type Plain = Record<string, unknown>;

/** Reads a stored document as it stood before the request, as plain values; null when there is none. */
export type Look = (path: string) => Plain | null;

/** The documents of a collection, or only those whose `field` is `value`, as they stood before the request. */
export type Find = (collection: string, field?: string, value?: unknown) => Plain[];
