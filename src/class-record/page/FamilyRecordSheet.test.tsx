/*
 * Runs the page as a parent of two children against a fake server, first with records in reach and
 * then without. The first pass fills the offline snapshots, and the second must show the same rows
 * from them. The fixtures build both the list of loads and the record answers from one table, so
 * the expected grades follow from the load numbers.
 */
import { expect, test } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { listSnapshots } from '@/app/offline/snapshots';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { ClassRecord } from '../types';
import { ClassRecordPage } from './ClassRecordPage';
import { testRecord } from './testRecord';

/** The subjects of two children; the second teacher of the first subject has its later terms. */
const records = [
  { load: 1, section: 1, subject: 'Science 7', terms: [1], child: 'Cruz, Juan' },
  { load: 2, section: 1, subject: 'Science 7', terms: [2, 3], child: 'Cruz, Juan' },
  { load: 3, section: 1, subject: 'English 7', terms: [1, 2, 3], child: 'Cruz, Juan' },
  { load: 4, section: 2, subject: 'Science 9', terms: [1, 2], child: 'Cruz, Ana' },
  { load: 5, section: 2, subject: 'Filipino 9', terms: [3], child: 'Cruz, Ana' },
];
/**
 * Holds Science 7 twice, and indexOf finds the first place. Loads 1 and 2 therefore share subject
 * id 0, while English 7 gets 2, Science 9 gets 3 and Filipino 9 gets 4.
 */
const subjects = records.map(({ subject }) => subject);
const loadOf = ({ load, section, subject }: (typeof records)[number]) => ({
  ...testRecord({ load }).load,
  section_id: section,
  subject_id: subjects.indexOf(subject),
  subject: { id: subjects.indexOf(subject), name: subject },
});
/**
 * One entry for each load and term, so a load id may repeat: load 3 comes three times, with
 * periods 1, 2 and 3. The table gives nine entries in all.
 */
const loads = records.flatMap((record) => record.terms.map((period) => ({ ...loadOf(record), period })));

/**
 * Builds the answer for one load with a grade for term 1 only, 80 plus the load number, and only
 * that term final. The learner's id is the section number, so Juan is 1 in all his subjects and
 * Ana is 2.
 */
function released(record: (typeof records)[number]): ClassRecord {
  const [learner] = testRecord({ load: record.load }).students;
  if (!learner) throw new Error('The test record has no learner.');
  return {
    ...testRecord({ load: record.load, term: 2 }),
    load: loadOf(record),
    viewer_mode: 'released',
    finalized_periods: [1],
    students: [{ ...learner, id: record.section, name: record.child, term_grades: { 1: 80 + record.load } }],
  };
}

test('a parent reads the grades of all children at once, also without a connection', async () => {
  setAuthToken('token-of-a-parent');
  let isReachable = true;
  let under = 0;
  let most = 0;
  startTestServer(async ({ url }) => {
    if (url === '/tavrel/loads') return { data: { data: { data: loads } } };
    const record = records.find(({ load }) => url === `/tavrel/class-records/${load}`);
    if (!record) return { data: { data: {} } };
    // The list of loads is answered above this check, so the second pass still learns which loads
    // exist and only the records fail.
    if (!isReachable) return 'unreachable';
    // Counts the requests that are open at the same moment, and most keeps the peak. The wait of
    // 30 ms before the count drops again makes parallel requests overlap; without it the peak
    // would say little.
    under += 1;
    most = Math.max(most, under);
    await new Promise((resolve) => setTimeout(resolve, 30));
    under -= 1;
    // Load 5 answers 404 while the others succeed. Its subject, Filipino 9, is in none of the
    // expected rows, and the alert has to stand beside the grades that did arrive.
    return record.load === 5 ? { status: 404 } : { data: { data: released(record) } };
  });
  const viewer = { actorId: 4711, access: { isFamily: true, linkedStudentCount: 2 } };
  const open = () => openInWorkspace(<ClassRecordPage />, '/class-record?load=3&period=2', viewer);
  const read = () =>
    [...document.querySelectorAll('.released-grades tbody tr')].map((row) =>
      [...row.children].slice(0, 4).map((cell) => cell.textContent),
    );
  // Science 7 shows 82, from load 2, and not the 81 of load 1: the page is opened at term 2, which
  // load 2 teaches. The last cell is term 2, which is not among the finalized periods.
  const grades = [
    ['Cruz, Ana', 'Science 9', '84', 'Not yet final'],
    ['Cruz, Juan', 'English 7', '83', 'Not yet final'],
    ['Cruz, Juan', 'Science 7', '82', 'Not yet final'],
  ];

  const { screen } = await open();
  await expect.poll(read).toEqual(grades);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Some grades may be missing');
  // The chosen subject has a request of its own.
  expect(most).toBeLessThanOrEqual(4);
  await expect.element(screen.getByRole('button', { name: 'Official print / PDF' })).toBeVisible();
  // Snapshots are stored under the actor's id. Waiting for all three before unmounting keeps the
  // offline pass from starting before they are written.
  await expect.poll(async () => (await listSnapshots(4711)).size).toBe(3);
  await screen.unmount();

  isReachable = false;
  const { screen: later } = await open();
  await expect.poll(read).toEqual(grades);
  await expect.element(later.getByRole('alert')).toHaveTextContent('Some grades may be missing');
  // Above the rows, however many there are.
  const bottom = later.getByRole('alert').element().getBoundingClientRect().bottom;
  expect(bottom).toBeLessThan(later.getByRole('table').element().getBoundingClientRect().top);
});
