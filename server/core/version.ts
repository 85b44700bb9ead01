import { createHash } from 'node:crypto';

/** Names what is stored. Whoever sends it along with a change learns of any other change in between. */
export const versionOfStored = (stored: unknown): string =>
  createHash('sha256').update(JSON.stringify(stored)).digest('base64url').slice(0, 16);
