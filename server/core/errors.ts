import type { RefusalCode } from '../../src/app/http/reply.ts';

export type FieldErrors = Record<string, string[]>;

type Details = {
  errors?: FieldErrors;
  headers?: Record<string, string>;
  /** The fields that someone else has changed meanwhile. */
  conflicts?: Record<string, { stored: unknown; sent: unknown }>;
  /** For a client that acts on the refusal by itself. */
  code?: RefusalCode | undefined;
};

/** A refusal that the client can show. Thrown, it undoes all that its request had written. */
export class RequestError extends Error {
  constructor(
    readonly status: 401 | 403 | 404 | 409 | 413 | 422 | 429,
    message: string,
    readonly details: Details = {},
  ) {
    super(message);
  }
}

/** The token is missing, unknown or revoked. The client signs out on it, so nothing else may answer 401. */
export const unauthorized = () => new RequestError(401, 'Sign in to continue.');

export const forbidden = (message = 'Your account may not do this.', code?: RefusalCode) =>
  new RequestError(403, message, { code });

/** Notices reach all functions of an account, so some lead to what only another one may do. */
export const whereElse =
  'Another of your functions may do this. To switch, press your picture or initials at the top right.';

export const notFound = (message = 'This record was not found.') => new RequestError(404, message);

/** Somebody else has changed the record since the user opened it. */
export const overtaken = (message: string) => new RequestError(409, message);

export function invalid(errors: FieldErrors, code?: RefusalCode): RequestError {
  const message = Object.values(errors)[0]?.[0] ?? 'Check the values and try again.';
  return new RequestError(422, message, { errors, code });
}
