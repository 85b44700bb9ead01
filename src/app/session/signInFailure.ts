/*
 * Picks the message for a failed sign-in by the reply's status: a wait after too many tries, the
 * caller's `refusal` as fallback for the listed statuses or no reply, and otherwise word of a
 * server in trouble.
 */
import { describeRequestError } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';
import { counted } from '@/app/ui/counted';

const refusals = [400, 401, 403, 422];

function tooManyTries(seconds: number | undefined): string {
  if (!seconds) return 'Too many tries. Wait a few minutes, then try again.';
  // Minutes are rounded up, so that nobody comes back too early: 59 gives 59 seconds, 61 gives 2
  // minutes.
  const wait = seconds < 60 ? counted(seconds, 'second') : counted(Math.ceil(seconds / 60), 'minute');
  return `Too many tries. Wait ${wait}, then try again.`;
}

/** Only a server that has judged what was entered may call it wrong: `refusal` is for that. */
export function describeSignInFailure(failure: unknown, refusal: string): string {
  const reply = failure instanceof RequestError ? failure.response : undefined;
  // A message from the server itself goes before the computed wait.
  if (reply?.status === 429 && !hasMessage(reply.data)) return tooManyTries(reply.retryAfter);
  if (!reply || refusals.includes(reply.status)) return describeRequestError(failure, refusal);
  return describeRequestError(
    failure,
    'The school server can’t sign you in at the moment. Try again in a few minutes.',
  );
}

const hasMessage = (body: unknown) => Boolean((body as { message?: string } | null)?.message);
