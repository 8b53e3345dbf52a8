import crypto from 'node:crypto';
import { syncBuiltinESMExports } from 'node:module';

/** False for tests of what waits while passwords are worked on. Whatever was stored before doesn't fit any more. */
export const passwords = { areQuick: true };

// That takes long by intent, and most tests begin by signing somebody up.
const { scrypt } = crypto;
crypto.scrypt = (password, salt, length, options, done) =>
  scrypt(password, salt, length, passwords.areQuick ? { N: 2 } : options, done);
syncBuiltinESMExports();
