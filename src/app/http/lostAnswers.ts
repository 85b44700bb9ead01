import { announce } from '@/app/events';
import { PartlySaved } from './reply';
import { mayPass } from './retryable';
import { RequestError } from './send';

/**
 * What someone has sent by a press, and got no answer to, may have been done all the same: the form that sent it must not
 * say otherwise, and the page behind it may be out of date.
 */

/** They are numbered, so that a form tells its own from earlier ones. */
let newest = 0;
/** 0 once a later press was answered, or the pages have been read anew. */
let open = 0;

export const newestLostAnswer = () => newest;

export const isAnswerLost = (before: number) => open > before;

const isLost = (failure: unknown) =>
  failure instanceof PartlySaved || (failure instanceof RequestError && mayPass(failure));

export function noteLostAnswer(): void {
  newest += 1;
  open = newest;
}

/** For whatever sends what was pressed: how that ended. A refusal says nothing of the tries before it. */
export function noteFailure(failure: unknown): void {
  if (isLost(failure)) noteLostAnswer();
}

export function noteSuccess(): void {
  open = 0;
}

/** The form has gone. */
export function readAnewAfter(before: number): void {
  if (!isAnswerLost(before)) return;
  open = 0;
  // What was in the form goes with it, and needn't be read.
  setTimeout(() => announce('nimbra:maybe-saved'));
}
