/** What takes different times is answered in the order in which it was handed over. Each holder has a line of its own. */
export function inOrder(): <T>(work: Promise<T>) => Promise<T> {
  let turn: Promise<unknown> = Promise.resolve();
  return (work) => {
    const before = turn;
    const answer = work.then((result) => before.then(() => result));
    turn = answer.catch(() => undefined);
    return answer;
  };
}
