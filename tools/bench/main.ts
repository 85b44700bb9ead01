/*
 * Runs the measurements one after another, so that they don't compete for the processor, and
 * prints them as two tables. Rows are joined by name: a press that the data grid has no
 * counterpart for, such as `one mark`, gets an empty cell.
 */
import { answersOf } from './answers.ts';
import { typingInDataGrid } from './dataGrid.ts';
import { pressesInClient } from './presses.ts';
import { openBenchSchool, type School } from './school.ts';

/** What a key press and a request cost, on this machine and now. Nothing here passes or fails. */

function table(title: string, columns: string[], rows: [string, ...(number | undefined)[]][]): void {
  const shown = rows.map(([name, ...times]) =>
    Object.fromEntries([
      [title, name],
      ...columns.map((column, at) => [column, times[at] === undefined ? '' : `${times[at]} ms`]),
    ]),
  );
  console.table(shown);
}

/**
 * The school is closed even when the work fails.
 */
async function withSchool<T>(size: 'small' | 'large', work: (school: School) => Promise<T>): Promise<T> {
  const school = await openBenchSchool(size);
  try {
    return await work(school);
  } finally {
    school.close();
  }
}

const small = await withSchool('small', async (school) => ({
  answers: await answersOf(school),
  presses: await pressesInClient(school),
}));
const large = await withSchool('large', answersOf);
/**
 * A failure here, such as an install without a network, costs only the grid's column: the empty
 * map leaves its cells blank.
 */
const other = await typingInDataGrid().catch((failure: Error) => {
  console.warn(`The data grid could not be measured: ${failure.message}`);
  return new Map<string, number>();
});

table(
  'press or key, until the screen shows it (processor slowed six times)',
  ['here', 'AG Grid'],
  [...small.presses].map(([name, time]) => [name, time, other.get(name)]),
);
table(
  "the server's answer",
  ['308 learners', '3,000 learners'],
  [...small.answers].map(([name, time]) => [name, time, large.get(name)]),
);
