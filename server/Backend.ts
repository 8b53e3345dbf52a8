import type { Caller } from './access/caller';
import type { Limits } from './limits';
import type { Settings } from './settings';
import type { Accounts } from './store/accounts';
import type { Data } from './store/Data';
import type { Database } from './store/database';
import type { DiskRoom } from './store/diskRoom';
import type { Documents } from './store/documents';
import type { KnownStates } from './store/KnownStates';
import type { Objects } from './store/objects';
import type { Tree } from './store/tree';

/** What every protocol, function and queue is given. */
export interface Backend {
  settings: Settings;
  /** Milliseconds; tests pass their own clock. */
  now(): number;
  room: DiskRoom;
  database: Database;
  documents: Documents;
  tree: Tree;
  accounts: Accounts;
  objects: Objects;
  data: Data;
  known: KnownStates;
  limits: Limits;
  /** Null for a missing, false, ended or revoked ID token. */
  callerOf(idToken: string | undefined): Caller;
}
