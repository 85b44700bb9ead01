/*
 * Opens the class record page in a browser against a test server, types into the score fields of a
 * pair and compares the scores put to the server with those expected. The server answers from
 * `record`, which is made anew before each test, so a test changes it first and opens the page
 * afterwards. Typing sends scores without a save button, and `sent` folds those requests into one
 * last score per learner. Where a first digit must not go out by itself, a test holds the timers
 * while it types.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { holdTimers } from '@/app/ui/testTime';
import type { ScoresWrite } from '../../api';
import type { ClassRecord, GradeItem } from '../../types';
import { ClassRecordPage } from '../ClassRecordPage';
import { testRecord } from '../testRecord';

let record: ClassRecord;
let server: ReturnType<typeof startTestServer>;
let actorId = 700;

/**
 * One object for all tests, and each record holds it by reference. A test therefore puts a changed
 * copy into `record.items`, or undoes what it assigned here. Learner 9 belongs to the pair but not
 * to `students`.
 */
const task: GradeItem = {
  id: 5,
  component: 'performance_task',
  title: 'Diorama',
  highest_possible_score: 30,
  assignment_mode: 'pair',
  assignment_groups: [{ name: 'Pair 1', student_ids: [1, 9] }],
};

beforeEach(async () => {
  await page.viewport(1440, 900);
  // Unsent writes outlive a test: each has a user of its own.
  actorId += 1;
  setAuthToken(`token-${actorId}`);
  record = testRecord();
  record.items.push(task);
  // Learner 9 is in the other subsection.
  record.section_roster = [...record.students, { id: 9, name: 'Learner 9', scores: { 5: 12 } }];
  // The record is read at the time of the request, so changes made before the page opens are
  // served. Cloning keeps the page from sharing objects with the test.
  server = startTestServer(({ method, url }) => {
    if (url === '/tavrel/loads') return { data: { data: { data: [{ ...record.load, period: 1 }] } } };
    return { data: method === 'get' ? { data: url.endsWith('/7') ? structuredClone(record) : {} } : {} };
  });
});

/** By learner, what was sent last: a machine that pauses between two digits also sends the first. */
const sent = () =>
  Object.fromEntries(
    server.requests
      .filter(({ method }) => method === 'put')
      .flatMap(({ data }) => (JSON.parse(data ?? '') as ScoresWrite).scores)
      .map(({ student_id, score }) => [student_id, score]),
  );

async function openTask() {
  await openInWorkspace(<ClassRecordPage />, '/class-record?load=7&period=1', { actorId });
  await page.getByRole('button', { name: /^Diorama/ }).click();
}
const field = () => page.getByLabelText('Pair 1 score');

// Learner 9 is found only through `section_roster`, and the 25 has to replace their 12 as well as
// fill in the score of learner 1.
test('a pair is scored at one stroke, also its member of another subsection', async () => {
  await openTask();
  await field().click();
  await userEvent.keyboard('25');
  await expect.element(page.getByText('Saved automatically.').last()).toBeVisible();
  await expect.poll(sent).toEqual({ 1: 25, 9: 25 });
});

test.each([
  ['has left', { exit_type: 'transferred_out', attendance_end_date: '2026-06-10' }],
  ['is back', { times_away: [{ last: '2026-06-10', back: '2026-06-15' }] }],
])(
  'who had left when the group worked and %s gets no score of it, and can have one of their own',
  async (_, time) => {
    // Learner 2 joins the pair below without a score, so whatever is sent for them comes from this
    // test.
    Object.assign(record.students[1] ?? {}, {
      ...time,
      scores: {},
    });
    // The work is dated 12 June: after the last day of 10 June in the first case, and between 10
    // June and the return on 15 June in the second. Either way learner 2 was away when the pair
    // worked.
    record.items = record.items.map((item) =>
      item.id === task.id
        ? {
            ...item,
            date_given: '2026-06-12',
            assignment_groups: [{ name: 'Pair 1', student_ids: [1, 2, 9] }],
          }
        : item,
    );
    await openTask();
    await field().click();
    await userEvent.keyboard('25');
    await expect.poll(sent).toEqual({ 1: 25, 9: 25 });
    // Typed in the learner's own field, the 7 goes to learner 2 alone and the pair keeps its 25.
    await page.getByLabelText('Learner 2, Diorama').click();
    await userEvent.keyboard('7');
    await expect.poll(sent).toEqual({ 1: 25, 2: 7, 9: 25 });
  },
);

test('of work without a date, a pair says who has left since', async () => {
  const hasLeft = { exit_type: 'transferred_out', attendance_end_date: '2026-06-10' };
  // Learner 9 is the last of the roster, so this swaps in the same learner with an exit and no
  // scores. The task has no date that the exit could be compared with.
  record.section_roster?.splice(-1, 1, { id: 9, name: 'Learner 9', ...hasLeft });
  await openTask();
  const pair = page.getByRole('region', { name: 'Pair 1' });
  await expect.element(pair).toHaveTextContent('Not at this school any more: Learner 9. If');
});

// The limit is 30: 2 and 29 are valid on the way to 299, and 2 on the way to “2o”. Each was a
// score for the pair until the next key made the text invalid.
test.each(['299', '2o'])('“%s” stays in its field, and of its first digits nothing stays', async (text) => {
  await openTask();
  await field().click();
  // Without held timers a slow machine could send the 2 before the next key takes it back.
  const pause = holdTimers();
  await userEvent.keyboard(text);
  await page.getByRole('button', { name: 'Apply score' }).click();
  await expect.element(page.getByText('Enter a score from 0 to 30.')).toBeVisible();
  await expect.element(field()).toHaveValue(text);
  pause();
  await page.getByRole('button', { name: 'Save item scores' }).click();
  await expect.element(page.getByText('All scores are saved.').last()).toBeVisible();
  expect(sent()).toEqual({});
});

// Emptying a field normally clears the score, but not when it only removes a refused text. In the
// third row the field is left and entered again in between. In the last row a valid 7 follows the
// emptied field, so deleting that 7 is a real deletion and sends null for both.
test.each([
  ['q{Backspace}', {}],
  ['31{Backspace}{Backspace}', {}],
  ['31{Tab}{Shift>}{Tab}{/Shift}{Delete}', {}],
  ['31{Backspace}{Backspace}7{Backspace}', { 1: null, 9: null }],
])('whoever deletes a refused text deletes no score of a pair: “%s”', async (keys, expected) => {
  // Both members now have 12. Were they unequal, an emptied field would take back the typing
  // instead of sending null, and the last row could not tell the difference.
  Object.assign(record.students[0]?.scores ?? {}, { 5: 12 });
  await openTask();
  await field().click();
  const pause = holdTimers();
  await userEvent.keyboard(keys);
  await expect.element(field()).toHaveValue('');
  pause();
  await page.getByRole('button', { name: 'Save item scores' }).click();
  await expect.element(page.getByText(/^(All scores are|Scores) saved/).last()).toBeVisible();
  expect(sent()).toEqual(expected);
});

// The members differ when the field is entered. Since the 2 has already been sent, taking it back
// needs a second write that returns each member to what they had: nothing for learner 1, 12 for
// learner 9.
test('a field that is emptied leaves members the scores of their own', async () => {
  await openTask();
  await field().click();
  await userEvent.keyboard('2');
  await expect.poll(sent).toEqual({ 1: 2, 9: 2 });
  await userEvent.keyboard('{Backspace}');
  await expect.poll(sent).toEqual({ 1: null, 9: 12 });
});

// Learner 9 starts with 7 + 5 = 12 and learner 1 without points. The 8 alone is no whole score, so
// it stays in its field; with the 6 it makes 8 + 6 = 14 for both.
test('points for one criterion replace no score; those for all do', async () => {
  const criteria = ['accuracy', 'effort'].map((id) => ({ id, criterion: id, points: 15 }));
  record.items = record.items.map((item) =>
    item.id === task.id ? { ...item, rubric_enabled: true, rubric_criteria: criteria } : item,
  );
  record.section_roster = record.section_roster?.map((learner) =>
    learner.id === 9 ? { ...learner, rubric_scores: { 5: { accuracy: 7, effort: 5 } } } : learner,
  );
  await openTask();
  await page.getByLabelText('Pair 1 accuracy').click();
  await userEvent.keyboard('8');
  await page.getByRole('button', { name: 'Save item scores' }).click();
  await expect.element(page.getByLabelText('Pair 1 accuracy')).toHaveValue('8');
  expect(sent()).toEqual({});
  await page.getByLabelText('Pair 1 effort').click();
  await userEvent.keyboard('6');
  await expect.poll(sent).toEqual({ 1: 14, 9: 14 });
});

test('who only reads the record is not asked to enter points', async () => {
  const rubric_criteria = [{ id: 'a', criterion: 'Accuracy', points: 30, description: null }];
  Object.assign(record, { can_edit: false });
  Object.assign(task, { rubric_enabled: true, rubric_criteria });
  // The shared task was changed in place, so it is put back even if an expectation fails; later
  // tests would otherwise get a rubric.
  try {
    await openInWorkspace(<ClassRecordPage />, '/class-record?load=7&period=1', { actorId });
    await page.getByRole('button', { name: 'Open Pair 1 rubric for Diorama' }).click();
    await expect.element(page.getByLabelText('Learner 1 Accuracy')).toBeDisabled();
    await expect.element(page.getByRole('dialog')).not.toHaveTextContent(/Enter|Changes apply|save/i);
  } finally {
    Object.assign(task, { rubric_enabled: false, rubric_criteria: [] });
  }
});
