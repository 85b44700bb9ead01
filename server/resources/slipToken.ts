import { randomBytes } from 'node:crypto';

/** What a printed slip is known by; nobody can guess another one. */
export const newSlipToken = (system: 'LIB' | 'INV'): string =>
  `${system}-${randomBytes(8).toString('hex').toUpperCase()}`;
