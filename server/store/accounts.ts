export interface Account {
  uid: string;
  email: string;
  name: string | null;
  photo: string | null;
  /** The address was proven by a code or a used reset link. */
  isVerified: boolean;
  createdAt: number;
  lastLoginAt: number;
}

export interface Accounts {
  get(uid: string): Account | null;
  /** Trims, and takes any letter case. */
  find(email: string): Account | null;
}
