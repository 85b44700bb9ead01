import { needntReadFor, readPagesAnew } from './readAnew';
import { PartlySaved, UnsureApproval } from './reply';
import { mayPass } from './retryable';
import { RequestError } from './send';

/**
 * What someone has sent by a press, and got no answer to, may have been done all the same: the form that sent it must not
 * say otherwise, and the page behind it may be out of date.
 */

/** They are numbered, so that a form tells its own from earlier ones. */
let newest = 0;
/** By what was pressed, until it is answered or its form has gone. */
const open = new Map<string, number>();

export const newestLostAnswer = () => newest;

export const isAnswerLost = (before: number) => [...open.values()].some((lost) => lost > before);

const isLost = (failure: unknown) =>
  failure instanceof PartlySaved || (failure instanceof RequestError && mayPass(failure));

export function noteLostAnswer(press: string): void {
  newest += 1;
  open.set(press, newest);
  readPagesAnew(press);
}

/** For whatever sends what was pressed: how that ended. A refusal says nothing of the tries before it. */
export function noteFailure(press: string, failure: unknown): void {
  if (isLost(failure)) noteLostAnswer(press);
}

/** For what a single press decides, without a form or a question: its failure says where to look. */
export async function decidedAtOnce<T>(write: Promise<T>): Promise<T> {
  try {
    return await write;
  } catch (failure) {
    throw failure instanceof RequestError && mayPass(failure) ? new UnsureApproval(failure) : failure;
  }
}

/** It says nothing of what else was pressed. */
export function noteSuccess(press: string): void {
  open.delete(press);
  needntReadFor(press);
}

/** The form has gone, and nobody is asked about it any more. */
export function forgetLostAnswers(before: number): void {
  for (const [press, lost] of open) if (lost > before) open.delete(press);
}
