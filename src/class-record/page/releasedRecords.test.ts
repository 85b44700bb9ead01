/*
 * Checks which class records may already be shown while others are still awaited, so that a table
 * sorted by name grows only at its end.
 */
import { expect, test } from 'vitest';
import { settledCopies } from './releasedRecords';
import { testRecord } from './testRecord';

/**
 * By name the order is Ana, Juan, Maria, Zita, so class 2 encloses both others. While Maria's
 * class is awaited, Zita holds back class 2.
 */
const classes: Record<number, string[]> = { 1: ['Juan'], 2: ['Ana', 'Zita'], 3: ['Maria'] };

const copyOf = (section: number) => {
  const record = testRecord({ load: section });
  const [learner] = record.students;
  const students = (classes[section] ?? []).map((name) => ({ ...learner, id: section, name }));
  return { record: { ...record, load: { ...record.load, section_id: section }, students } };
};

test.each([
  ['all are here', [1, 2, 3], [], [1, 2, 3]],
  ['more comes for Juan', [1, 3], [1], []],
  ['more comes for Maria', [1, 3], [3], [1]],
  ['Maria stands between the two of a class', [1, 2, 3], [3], [1]],
  ['nobody knows yet whom the next class has', [1, 3], [2], []],
])('grades grow at their end alone: %s', (_, here, awaited, settled) => {
  const copies = settledCopies(
    here.map(copyOf),
    awaited.map((section) => ({ section })),
  );
  expect(copies.map(({ record }) => record.load.section_id)).toEqual(settled);
});
