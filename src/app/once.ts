/**
 * Runs the task for its first caller; the others share what it answers. After a failure, or once the task has called
 * `forget`, the next caller runs it anew.
 */
export function once<T>(task: (forget: () => void) => Promise<T>): () => Promise<T> {
  let answer: Promise<T> | undefined;
  const forget = () => {
    answer = undefined;
  };
  return () => {
    answer ??= task(forget).catch((failure) => {
      forget();
      throw failure;
    });
    return answer;
  };
}
