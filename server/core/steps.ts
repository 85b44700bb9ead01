/**
 * An answer in several steps. Between them it waits for work that another thread does, and others are answered. Each step
 * is a transaction of its own, and reads anew what may have changed meanwhile.
 */
export type Steps<Result> = Generator<Promise<unknown>, Result, unknown>;

/** Ends the step: `const hash = yield* outcomeOf(hashPassword(password))`. */
export function* outcomeOf<Result>(work: Promise<Result>): Steps<Result> {
  return (yield work) as Result;
}

/** Whatever a handler answers, as steps; most have only one. */
export function* stepsOf(answer: () => unknown): Steps<unknown> {
  const result = answer();
  const isInSteps = result instanceof Object && 'next' in result && typeof result.next === 'function';
  return isInSteps ? yield* result as Steps<unknown> : result;
}
