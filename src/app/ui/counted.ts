/** One for all: making one for each number, as `toLocaleString` does, takes a phone some 10 ms. */
const grouping = new Intl.NumberFormat();

/** "3,000" */
export const grouped = (count: number): string => grouping.format(count);

/** "1 learner", "3,000 learners". */
export function counted(count: number, noun: string): string {
  return `${grouped(count)} ${noun}${count === 1 ? '' : 's'}`;
}
