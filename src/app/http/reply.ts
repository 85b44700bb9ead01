import { savedText } from '@/app/dates/savedText';
import { isMissingFile } from '@/app/start/staleBuild';
import { RequestError, replyStatus } from './send';

/**
 * What the client itself acts on in a refusal. `not_scheduled`: the class program has no such period on that day.
 * `not_at_school`: the position sent doesn't prove that the device is at school, or there was none. `future_day`: the
 * day has yet to come. `function_lost`: the account no longer has the work mode that the request names.
 */
export type RefusalCode = 'not_scheduled' | 'not_at_school' | 'future_day' | 'function_lost';

type ErrorBody = {
  message?: string;
  code?: RefusalCode | null;
  errors?: Record<string, unknown>;
  conflicts?: Record<string, { stored: unknown }>;
} | null;

/** The inner record of a reply, which the server may or may not wrap in `data`. */
export function unwrapResponseData<T = Record<string, unknown>>(reply: { data?: unknown } | undefined): T {
  const body = reply?.data as { data?: unknown } | null | undefined;
  return (body?.data ?? body ?? {}) as T;
}

/** A failure of the client's own, with a message that the user is meant to read. */
export class ShownError extends Error {
  constructor(
    message: string,
    /** The one that it is about, by its name in the form. */
    readonly field?: string,
  ) {
    super(message);
  }
}

/** A write of several steps whose first ones are done: the form goes on from what they have written. */
export class PartlySaved extends ShownError {
  constructor(
    message: string,
    readonly written: object,
    override readonly cause: unknown,
  ) {
    super(message);
  }
}

/**
 * What one press approves, without an answer. Where it was done, its row goes, and the next one comes to lie under the
 * finger.
 */
export class UnsureApproval extends RequestError {
  constructor(override readonly cause: RequestError) {
    super(cause.message, cause.response);
  }
}

/** What the server, or the client itself, says of each field that it refuses, for the form to show beside it. */
export function fieldErrors(failure: unknown): Record<string, string> {
  if (failure instanceof PartlySaved) return fieldErrors(failure.cause);
  if (failure instanceof ShownError) return failure.field ? { [failure.field]: failure.message } : {};
  const body = failure instanceof RequestError ? (failure.response?.data as ErrorBody | undefined) : null;
  const errors: Record<string, string> = {};
  for (const [field, texts] of Object.entries(body?.errors ?? {})) {
    const text = [texts].flat().find((entry) => typeof entry === 'string' && entry !== '');
    if (typeof text === 'string') errors[field] = text;
  }
  return errors;
}

/** What a colleague has saved meanwhile in the fields that a write would change too. */
export function conflictsOf(failure: unknown): Record<string, unknown> {
  if (failure instanceof PartlySaved) return conflictsOf(failure.cause);
  const body = failure instanceof RequestError ? (failure.response?.data as ErrorBody | undefined) : null;
  const conflicts = Object.entries(body?.conflicts ?? {});
  return Object.fromEntries(conflicts.map(([field, { stored }]) => [field, stored]));
}

/** Null when the refusal has none; a server of the last release doesn't say. */
export function refusalCode(failure: unknown): RefusalCode | null | undefined {
  const reply = failure instanceof RequestError ? failure.response : undefined;
  return (reply?.data as ErrorBody | undefined)?.code;
}

/** What a colleague has saved in a field, where that doesn't stand beside it. */
export function changedText(field: string, saved: unknown): string {
  const name = field.replace(/_ids?$/, '').replaceAll('_', ' ');
  // The number of a record, true and false tell nobody anything.
  return typeof saved === 'object' || typeof saved === 'boolean' || /_id$/.test(field)
    ? `Someone else has changed the ${name} too.`
    : `Someone else saved “${savedText(saved)}” as the ${name}.`;
}

/**
 * A write was changed after its reply had been lost, and sent again: what the first one has done, when the server
 * refuses the second for it.
 */
export function firstOutcome<T>(failure: unknown): T | undefined {
  const reply = failure instanceof RequestError ? failure.response : undefined;
  return reply?.status === 409 ? (reply.data as { data?: T }).data : undefined;
}

/** Why a decision was refused that its user makes about a record as it was; null for what can be mended in its form. */
export const overtakenText = (failure: unknown): string | null =>
  replyStatus(failure) === 409 ? describeRequestError(failure) : null;

/** What is said of a field, where that doesn't stand beside it: of an entry of a list, also of which. */
export function refusalLine(name: string, text: string): string {
  const [, index] = /\.(\d+)(?:\.|$)/.exec(name) ?? [];
  return index === undefined ? text : `Entry ${Number(index) + 1}: ${text}`;
}

/** The one line of text that a screen shows for a failed request. */
export function describeRequestError(
  error: unknown,
  fallback = 'The request could not be completed.',
): string {
  if (error instanceof ShownError) return error.message;
  if (error instanceof UnsureApproval) {
    return `${describeRequestError(error.cause, fallback)} It may have been done all the same. Look at the page first.`;
  }
  const reply = error instanceof RequestError ? error.response : undefined;
  const body = reply?.data as ErrorBody | undefined;
  const [fieldError] = Object.entries(fieldErrors(error));
  if (fieldError) return refusalLine(...fieldError);
  if (body?.message) return body.message;
  if (reply) return fallback;
  if (isMissingFile(error))
    return 'A part of this page could not be loaded. Check your connection. If Nimbra has a new version, the page loads it as soon as you have finished what is open.';
  return 'Unable to reach the Nimbra service. Check your connection and try again.';
}
