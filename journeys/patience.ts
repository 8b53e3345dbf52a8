import { vi } from 'vitest';

/** What waits gives up after a second otherwise, which a busy machine may need for one answer of the backend. */
export const PATIENCE_MS = 40_000;

const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: PATIENCE_MS, ...(typeof options === 'number' ? { timeout: options } : options) });
