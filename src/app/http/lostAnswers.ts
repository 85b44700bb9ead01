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
/** By what was pressed, until it is answered or the pages have been read anew. */
const open = new Map<string, number>();

export const newestLostAnswer = () => newest;

export const isAnswerLost = (before: number) => [...open.values()].some((lost) => lost > before);

const isLost = (failure: unknown) =>
  failure instanceof PartlySaved || (failure instanceof RequestError && mayPass(failure));

export function noteLostAnswer(press: string): void {
  newest += 1;
  open.set(press, newest);
}

/** For whatever sends what was pressed: how that ended. A refusal says nothing of the tries before it. */
export function noteFailure(press: string, failure: unknown): void {
  if (isLost(failure)) noteLostAnswer(press);
}

/** It says nothing of what else was pressed. */
export function noteSuccess(press: string): void {
  open.delete(press);
}

/** The form has gone. */
export function readAnewAfter(before: number): void {
  if (!isAnswerLost(before)) return;
  for (const [press, lost] of open) if (lost > before) open.delete(press);
  // What was in the form goes with it, and needn't be read.
  setTimeout(() => announce('nimbra:maybe-saved'));
}
