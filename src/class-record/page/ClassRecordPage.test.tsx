/*
 * Drives the whole page in a browser against a test server that answers from one table, keyed by
 * method and path. A record put behind that table stays changeable, so a test can alter it as
 * another device would, or exchange an answer for a refusal, a delay or no connection, and then
 * look at the screen and at the requests that were sent. Table, server and user are renewed before
 * each test. Answers have to be in place before the page opens; one that is exchanged later counts
 * from the next request on.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { listOfflineOperations } from '@/app/offline/operations';
import { replayOfflineQueue } from '@/app/saving/sender';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { holdTimers } from '@/app/ui/testTime';
import type { ScoresWrite } from '../api';
import type { TeachingLoad } from '../types';
import { LearnerButton } from '../views/LearnerButton';
import { ClassRecordPage } from './ClassRecordPage';
import { testRecord } from './testRecord';

// With `spy`, the component still renders as usual but its calls are recorded. The test with the
// large class counts them.
vi.mock('../views/LearnerButton', { spy: true });

/**
 * A refusal has a status and a message that the page shows; 'unreachable' is a lost connection,
 * after which the tests expect a write to wait on the device.
 */
type Answer = { status?: number; data?: unknown } | 'unreachable';

/** By method and path; the newest answer counts. */
let answers: Record<string, (request: SentRequest) => Answer | Promise<Answer>>;
let server: ReturnType<typeof startTestServer>;
let actorId = 100;

/**
 * Two loads in Term 1, each with a subject of its own. Tests that need a second term add copies
 * with period 2.
 */
const loads: TeachingLoad[] = [7, 8].map((id) => ({
  ...testRecord({ load: id }).load,
  period: 1,
  subject_id: id,
}));
/**
 * Goes by the end of the URL and not by the method: '/7' finds the readings of record 7, '/scores'
 * the writes of any record, '/7/scores' those of record 7.
 */
const sent = (path: string) => server.requests.filter(({ url }) => url.endsWith(path));
/**
 * Without a request the body is “{}” and the result undefined, so a check that is repeated until
 * the request arrives doesn't fail at parsing.
 */
const scoresOf = (request: SentRequest | undefined) =>
  (JSON.parse(request?.data ?? '{}') as ScoresWrite).scores;

/** The server's copy, into which saved scores go. */
function answerFromRecord(record = testRecord()) {
  // The paths follow from the load's id, so a call with another load adds a second record. A
  // further call for the same load replaces both of its answers, by which some tests end a
  // refusal.
  const path = `/tavrel/class-records/${record.load.id}`;
  // Each reading gets a copy of its own. The record goes on changing, and a reply already given
  // must keep the state of its moment.
  answers[`get ${path}`] = () => ({ data: { data: structuredClone(record) } });
  answers[`put ${path}/scores`] = ({ data }) => {
    for (const entry of (JSON.parse(data ?? '') as ScoresWrite).scores) {
      // Scores go into learners that the record knows and that have a scores object; others are
      // passed over. Grades aren't computed anew here, so the reply differs from the former record
      // in the scores alone.
      const learner = record.students.find(({ id }) => id === entry.student_id);
      if (learner?.scores) learner.scores[entry.grade_item_id] = entry.score;
    }
    return { data: { message: 'Scores saved.', data: structuredClone(record) } };
  };
  // The same object that the answers read from, not a copy: what a test changes in it is what the
  // page gets with its next reading.
  return record;
}

beforeEach(async () => {
  await page.viewport(1440, 900);
  // Unsent writes outlive a test: each has a user of its own.
  actorId += 1;
  setAuthToken(`token-${actorId}`);
  answers = {
    'get /tavrel/loads': () => ({ data: { data: { data: loads } } }),
    'get /tavrel/calendar': () => ({ data: { data: {} } }),
  };
  // The table is asked anew with each request, so an answer can be exchanged while the page is
  // open. What has no entry gets a 404.
  server = startTestServer(
    (request) => answers[`${request.method} ${request.url}`]?.(request) ?? { status: 404 },
  );
});

const openPage = () => openInWorkspace(<ClassRecordPage />, '/class-record?load=7&period=1', { actorId });
/**
 * Leaves a late reply time to do something wrong. A check that the old state still stands would
 * otherwise pass at once, before the reply was handled.
 */
const shortly = () => new Promise((resolve) => setTimeout(resolve, 100));

/**
 * Learner numbers have two digits in the label, as in “L01”. The comma after the item keeps Quiz 1
 * from also finding Quiz 15.
 */
const score = (learner: number, item = 1) =>
  page.getByLabelText(new RegExp(`^L${String(learner).padStart(2, '0')}, Ana, Quiz ${item},`));
/**
 * Reads the spoken label and not the field's value, and fits items of 20 points. The comma before
 * the number matters: without it, a 5 would also be found in 15.
 */
const holds = (learner: number, value: number) =>
  expect.element(score(learner)).toHaveAttribute('aria-label', expect.stringContaining(`, ${value} of 20`));
/**
 * An exact name, as “Finalize” and “Reopen” in the dialogs would otherwise also find “Finalize
 * term grades” and “Reopen term grades”.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The keys go to whatever has the focus. Since Enter leads down the column, one text such as
 * '15{Enter}16' fills the fields of several learners.
 */
async function type(learner: number, value: string, item = 1) {
  await score(learner, item).click();
  await userEvent.keyboard(value);
}

test('saves what was typed after a pause, down the column, in one request, and nothing else', async () => {
  answerFromRecord();
  await openPage();
  await expect.element(score(1)).toBeVisible();
  // Time-outs are held until `pause()` is called, so that the count of zero requests doesn't
  // depend on how fast the keys are typed.
  const pause = holdTimers();
  // The 99 is more than the item's 20 points and goes out as 20.
  await type(1, '15{Enter}99');
  expect(sent('/scores')).toHaveLength(0);
  pause();
  await expect.element(page.getByText('Saved automatically.')).toBeVisible();
  expect(sent('/scores')).toHaveLength(1);
  // Another tab or device may have saved the other scores anew.
  expect(scoresOf(sent('/scores')[0])).toMatchObject([
    { student_id: 1, grade_item_id: 1, score: 15 },
    { student_id: 2, grade_item_id: 1, score: 20 },
  ]);
});

test.each([
  [{ isStudent: true }, /^They appear here once the learner is on a class list/],
  [{ isFamily: true }, /^They appear here once the learner is on a class list/],
  [{ isStaff: true }, /^Add .* in the “Teacher program” of “My profile”/],
  [{ isStaff: true, canManageSchedules: true }, /^Add .* in Nimbra/],
])('says how subjects get here, where there are none: to %o', async (access, text) => {
  answers['get /tavrel/loads'] = () => ({ data: { data: { data: [] } } });
  const context = { teacher: { id: 4 } };
  await openInWorkspace(<ClassRecordPage />, '/class-record', { actorId, access, context });
  await expect.element(page.getByText(text)).toBeVisible();
});

test('a slip is no score: the former one stays, and its cell says so', async () => {
  // Text put in through the DevTools protocol arrives whole and without key presses, as from a
  // paste or an emoji keyboard.
  const insert = (text: string) => cdp().send('Input.insertText', { text });
  // Imitates an input method: for '15' the composition is first '1', then '15', with the caret at
  // its end, and then the text is committed. The field must not judge the unfinished states.
  const compose = async (text: string) => {
    for (let length = 1; length <= text.length; length += 1) {
      const [selectionStart, selectionEnd] = [length, length];
      const begun = text.slice(0, length);
      await cdp().send('Input.imeSetComposition', { text: begun, selectionStart, selectionEnd });
    }
    await insert(text);
  };
  // Hides the outer function of this name on purpose of position: no learner is clicked here, the
  // keys go where the last Enter has led.
  const type = (keys: string) => userEvent.keyboard(keys);
  // A slip and what its cell shows after Enter; each learner starts with 18. “181o refused” is the
  // 18 that stayed, followed by the note “1o refused”; “0-19 raised” is a 0 with the note on -19.
  // '199{Backspace}' gives 19, so a number isn't cut to 20 while it is being typed. Clearing
  // straight after a slip brings the 18 back, whereas clearing a number typed after the slip was
  // undone leaves the score empty, shown as “—”.
  const slips = [
    [() => type('1o'), '181o refused'],
    [() => type('q5'), '18q5 refused'],
    [() => type('-19'), '0-19 raised'],
    [() => type('1o{Backspace}0'), '10'],
    [() => type('199{Backspace}'), '19'],
    [() => type(' '), '18'],
    [() => type('Re{Backspace}{Backspace}{Delete}'), '18'],
    [() => type('-{Backspace}'), '18'],
    [() => type('-5{Backspace}'), '18'],
    [() => type('q{Backspace}{Enter}{ArrowUp}{Delete}'), '—'],
    [() => type('1o{Backspace}{Backspace}'), '18'],
    [() => type('1o{Backspace}0{Backspace}{Backspace}'), '—'],
    [() => type('q{Escape}7{Backspace}'), '—'],
    [() => type('q{Backspace}15'), '15'],
    [() => type('q{Backspace}7{Backspace}'), '—'],
    [() => insert('1\n2'), '181 2 refused'],
    [() => compose('1o'), '181o refused'],
    [() => compose('15'), '15'],
    [() => compose('q').then(() => type('{Backspace}')), '18'],
  ] as const;
  // One learner for each slip, so that the place in the list is also the row.
  const record = testRecord({ learners: slips.length });
  for (const learner of record.students) learner.scores = { 1: 18 };
  answerFromRecord(record);
  await openPage();
  await score(1).click();
  // Slip and learner stay in step through Enter alone: a slip that kept or lost the focus would
  // move those after it to wrong rows. The cells are read when the whole column has been typed.
  for (const [slip] of slips) {
    await slip();
    await userEvent.keyboard('{Enter}');
  }
  // The pattern spans the whole text, so a plain '18' also proves that no note is left behind.
  for (const [at, [, text]] of slips.entries())
    await expect.element(score(at + 1)).toHaveTextContent(new RegExp(`^${text}$`));
});

test('a slip writes nothing over the newer score of another device', async () => {
  const record = answerFromRecord();
  await openPage();
  await score(1).click();
  const pause = holdTimers();
  await userEvent.keyboard('1');
  // The other device saves its 18 between two keystrokes. The 1 was a valid score for a moment;
  // the “o” makes it part of a slip, and it must not stay behind as a change to be sent. The held
  // timers keep the autosave from sending it before that.
  record.students[0] = { ...record.students[0], scores: { 1: 18 } } as (typeof record.students)[0];
  await userEvent.keyboard('o{Enter}');
  await holds(1, 18);
  pause();
  await press('Save scores');
  await expect.element(page.getByText('All scores are saved.')).toBeVisible();
  // Neither the 1 nor the former score may go out, as either would replace the 18.
  expect(sent('/scores')).toHaveLength(0);
});

test('a hand that slips off a selected score takes it nowhere', async () => {
  answerFromRecord(testRecord({ learners: 3 }));
  await openPage();
  await type(1, '15{Enter}16{Enter}17');
  await score(1).click();
  // The field to which Enter would lead takes what is dropped.
  await expect.element(score(2)).toHaveValue('16');
  // A click selects the score, and a browser lets selected text be dragged into another field.
  // Afterwards the 7 must replace the 15 in the first field, and the second must still have its
  // 16.
  await userEvent.dragAndDrop(score(1), score(2));
  await userEvent.keyboard('7{Enter}');
  await holds(1, 7);
  await expect.element(score(2)).toHaveValue('16');
});

test('Enter passes who had left before the item was given, whom arrows and a click reach', async () => {
  const record = testRecord({ learners: 4 });
  // Item 1 gets a date, and learners 2 and 4 left nine days before it. So Enter leads from learner
  // 1 straight to learner 3.
  Object.assign(record.items[0] ?? {}, { date_given: '2026-09-10' });
  for (const learner of [record.students[1], record.students[3]]) {
    Object.assign(learner ?? {}, { exit_type: 'transferred_out', attendance_end_date: '2026-09-01' });
  }
  answerFromRecord(record);
  await openPage();
  await type(1, '15{Enter}16{Enter}17');
  await holds(1, 15);
  await holds(3, 16);
  // The arrow goes to learner 2 in spite of the exit, and Enter goes on from there to learner 3.
  await type(1, '{ArrowDown}8{Enter}9');
  await holds(2, 8);
  await holds(3, 9);
  await type(4, '5');
  await holds(4, 5);
  // Without a date, nobody is passed.
  await type(1, '2{Enter}3', 2);
  await expect.element(score(2, 2)).toHaveValue('3');
});

test('names the item that a colleague has deleted while scores were typed into it', async () => {
  const record = answerFromRecord();
  const { screen } = await openPage();
  const deleted = record.items[0];
  const cell = screen.getByLabelText(new RegExp(`, ${deleted?.title}, `)).first();
  await cell.click();
  // The page still has its own copy with the item. The write isn't refused here: the reply to it
  // is a record that lacks the item, and from that the page has to notice the loss.
  record.items = record.items.filter((item) => item !== deleted);
  await userEvent.keyboard('7');
  await expect
    .element(
      screen.getByText(`Deleted meanwhile, with the scores that you typed into it: “${deleted?.title}”.`),
    )
    .toBeVisible();
});

// In each case record 7 is what opens; the line about the link may appear just for the two links
// that lead nowhere.
test.each([
  ['record', 'load=99&period=1', true],
  ['class', 'section_id=99', true],
  ['record of the viewer', 'load=7&period=1', false],
])('a link to a %s says whether another one is shown', async (_name, query, isStray) => {
  answerFromRecord();
  await openInWorkspace(<ClassRecordPage />, `/class-record?${query}`, { actorId });
  // The record has to be there first. The count below isn't repeated, and on a page still loading
  // it would find no line in any case.
  await expect.element(score(1)).toBeVisible();
  const line = page.getByText(/^The link leads to a class that isn’t among yours/);
  expect(line.elements()).toHaveLength(isStray ? 1 : 0);
});

test('shows scores from a former class with its name, to read only', async () => {
  const record = answerFromRecord();
  const brought = {
    id: 90,
    component: 'written_work',
    title: 'Long test',
    exam_type: null,
    date_given: null,
  } as const;
  // Scores from a former class come with the learner and not as items of this record.
  Object.assign(record.students[0] ?? {}, {
    brought_scores: [{ ...brought, highest_possible_score: 50, score: 45, section_name: 'Sampaguita' }],
  });
  const { screen } = await openPage();
  await screen.getByRole('button', { name: /1 score from Sampaguita/ }).click();
  const dialog = screen.getByRole('dialog');
  await expect.element(dialog.getByRole('row', { name: 'From Sampaguita' })).toBeVisible();
  const row = dialog.getByRole('row', { name: /Long test/ });
  // 45 of 50 points are 90%. The row has no button, hence no way to change the score.
  await expect.element(row).toHaveTextContent(/50\s*45\s*90%/);
  expect(row.getByRole('button').elements()).toHaveLength(0);
});

test('measures a newcomer by the meetings of their own time in the class', async () => {
  const record = answerFromRecord();
  Object.assign(record.items[0] ?? {}, { source_type: 'attendance', highest_possible_score: 4 });
  // Four meetings were held, but this learner was in the class for one of them. Both learners have
  // a score of 1, which makes 1 of 1, or 100%, for the first and 1 of 4, or 25%, for the second.
  Object.assign(record.students[0] ?? {}, { highest_scores: { 1: 1 } });
  const { screen } = await openPage();
  await expect.element(screen.getByLabelText(/Quiz 1, 1 of 1$/)).toBeVisible();
  await screen.getByRole('button', { name: /^Quiz 1/ }).click();
  const percentageOf = (name: string) =>
    screen.getByRole('dialog').getByRole('row', { name }).getByRole('gridcell').last();
  await expect.element(percentageOf('Learner 1')).toHaveTextContent('100%');
  await expect.element(percentageOf('Learner 2')).toHaveTextContent('25%');
});

test('a link to one learner’s score leads into its field', async () => {
  answerFromRecord();
  // The address names item and student besides the record, and the focus must be in that field
  // without a click.
  await openInWorkspace(<ClassRecordPage />, '/class-record?load=7&period=1&item=2&student=2', { actorId });
  await expect.element(page.getByRole('textbox', { name: /^Learner 2, Quiz 2/ })).toHaveFocus();
});

test('sends what was just typed before it finalizes', async () => {
  answerFromRecord();
  answers['put /tavrel/class-records/7/finalization'] = () => ({ data: { message: 'Term 1 is final.' } });
  await openPage();
  await type(1, '15');
  await press('Finalize term grades');
  await expect
    .element(page.getByText(/^Subject 7 · Section 7\. .*Without a grade: Learner 1; Learner 2/))
    .toBeVisible();
  // The first press does no more than ask; the finalization goes out after the second button.
  expect(sent('/finalization')).toHaveLength(0);
  await press('Finalize');
  await expect
    .element(page.getByText(/^Term 1 is final. Without a grade: Learner 1; Learner 2/))
    .toBeVisible();
  // The order is what counts: a term that is already final may refuse the scores, as in the next
  // test.
  const writes = server.requests.filter(({ method }) => method === 'put').map(({ url }) => url);
  expect(writes).toEqual(['/tavrel/class-records/7/scores', '/tavrel/class-records/7/finalization']);
});

test('scores typed into a term that was finalized elsewhere are saved once it is reopened from here', async () => {
  const record = answerFromRecord();
  // Taken out before the entry is replaced. Looked up inside the new answer, it would be that
  // answer itself.
  const save = answers['put /tavrel/class-records/7/scores'];
  answers['put /tavrel/class-records/7/scores'] = (request) =>
    record.is_finalized
      ? { status: 422, data: { message: 'Term 1 is finalized.' } }
      : (save?.(request) ?? {});
  answers['put /tavrel/class-records/7/finalization'] = () => {
    Object.assign(record, { is_finalized: false, can_edit: true });
    return { data: {} };
  };
  await openPage();
  await expect.element(score(1)).toBeVisible();
  // Finalized by someone else: the open page doesn't know it yet, still takes the 15, and has its
  // write refused with a 422.
  Object.assign(record, { is_finalized: true, can_edit: false });
  await type(1, '15');
  await press('Reopen term grades');
  await press('Reopen');
  // This button shows that the page has the reopened record. Saving before that could meet the
  // refusal again.
  await expect.element(page.getByRole('button', { name: 'Finalize term grades' })).toBeVisible();
  await press('Save scores');
  await holds(1, 15);
  // The screen would also show a score that was merely typed; the server's copy proves that it
  // arrived.
  expect(record.students[0]?.scores?.[1]).toBe(15);
});

test('asks before it reopens the grades of a closed class, in which nobody can type', async () => {
  const closed = { is_closed: true, can_edit: false };
  const record = answerFromRecord({ ...testRecord(), ...closed, is_finalized: true });
  answers['put /tavrel/class-records/7/finalization'] = () => {
    // `can_edit` stays false because the class is closed. Reopening changes the grades' state and
    // lets nobody type, which is what the question has to say beforehand.
    record.is_finalized = false;
    return { data: { message: 'Term 1 was reopened.' } };
  };
  await openPage();
  await press('Reopen term grades');
  await expect.element(page.getByText(/no score can be typed here any more/)).toBeVisible();
  await press('Cancel');
  // Cancel must leave the server alone; the count is taken before the question is opened a second
  // time.
  expect(sent('/finalization')).toHaveLength(0);
  await press('Reopen term grades');
  await press('Reopen');
  await expect.element(page.getByText('Term 1 was reopened.')).toBeVisible();
});

test('points a former teacher, who only reads the record now, to where the refused scores are', async () => {
  const record = answerFromRecord();
  answers['put /tavrel/class-records/7/scores'] = () => {
    // The refusal and the loss of the record come together: whoever reads the record after it is
    // an adviser without the right to edit. The button to save again is gone then, so the message
    // has to name another place for the scores.
    Object.assign(record, { viewer_mode: 'adviser', can_edit: false, can_finalize: false });
    return { status: 403, data: { message: 'Liza Abueva has it now.' } };
  };
  await openPage();
  await type(1, '15');
  const text = /Liza Abueva has it now. See the synchronization details in the top bar.$/;
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Save scores' })).not.toBeInTheDocument();
});

test('refused scores stay with their record, with the reason, while the user goes on', async () => {
  answerFromRecord();
  answerFromRecord(testRecord({ load: 8 }));
  // Replaces the answer for record 7 alone; record 8 keeps its own and opens as usual.
  answers['put /tavrel/class-records/7/scores'] = () => ({ status: 422, data: { message: 'Too late.' } });
  await openPage();
  await type(1, '15');
  await expect.element(page.getByText(/Autosave did not finish. Too late./)).toBeVisible();
  await expect.element(page.getByText('not saved')).toHaveAttribute('title', 'Too late.');
  await page.getByLabelText('Section', { exact: true }).selectOptions('Section 8');
  await expect.element(page.getByRole('heading', { name: 'Subject 8' })).toBeVisible();
  await page.getByLabelText('Section', { exact: true }).selectOptions('Section 7');
  await expect.element(page.getByText(/Autosave did not finish. Too late./)).toBeVisible();
  // The server still has a 1 for this learner. The 15 and the reason for its refusal have to
  // outlast the visit to Section 8.
  await holds(1, 15);

  // Corrected, they go out together.
  answerFromRecord();
  // A second score is enough to send the refused one again: the last write holds both, 15 and 16.
  await type(2, '16');
  await expect.element(page.getByText('Saved automatically.')).toBeVisible();
  expect(scoresOf(sent('/7/scores').at(-1)).map((entry) => entry.score)).toEqual([15, 16]);
});

test('keeps a score that was saved while the record was being read', async () => {
  const record = answerFromRecord({
    ...testRecord(),
    can_publish_partial_grades: true,
    show_partial_grades: true,
  });
  answers['put /tavrel/class-records/7/publication'] = () => ({ data: {} });
  await openPage();
  await expect.element(score(1)).toBeVisible();
  let answerLate = () => {};
  answers['get /tavrel/class-records/7'] = () => {
    // Copied when the request comes in, thus still with the old score of 1, but delivered after
    // the 15 has been saved.
    const before = structuredClone(record);
    return new Promise((resolve) => {
      answerLate = () => resolve({ data: { data: before } });
    });
  };
  await press('Hide partial grades');
  // The first reading opened the page; the second follows the publication and is the one kept
  // waiting. Typing begins once it is under way.
  await vi.waitFor(() => expect(sent('/7')).toHaveLength(2));
  // Gives the saves and later readings normal answers again. The reading that waits keeps its old
  // copy.
  answerFromRecord(record);
  await type(1, '15');
  await expect.element(page.getByText('Saved automatically.')).toBeVisible();
  answerLate();
  // The label already shows 15 before the old copy arrives, so without this wait the check would
  // prove nothing.
  await shortly();
  await holds(1, 15);
});

test('starts anew in the term chosen, and what was typed still reaches its own', async () => {
  answerFromRecord();
  answers['get /tavrel/loads'] = () => ({
    data: { data: { data: [...loads, ...loads.map((load) => ({ ...load, period: 2 }))] } },
  });
  const { router } = await openPage();
  await type(1, '15');
  // From here the server gives Term 2, whose score is 1. The 15 typed just before hasn't
  // necessarily left the page yet.
  answers['get /tavrel/class-records/7'] = () => ({ data: { data: testRecord({ term: 2 }) } });
  await page.getByLabelText('Term', { exact: true }).selectOptions('Term 2');
  await expect.element(page.getByRole('tab', { name: 'Term 2', selected: true })).toBeVisible();
  expect(router.state.location.search).toBe('?load=7&period=2');
  // The 15 must not show up in the new term, although learner and item have the same ids there.
  await holds(1, 1);
  await vi.waitFor(() => expect(scoresOf(sent('/scores')[0])?.[0]?.score).toBe(15));
  // The write carries the term in which the score was typed, not the one now on the screen.
  expect(JSON.parse(sent('/scores')[0]?.data ?? '')).toMatchObject({ period: 1 });
});

test('another term opens with the same subject, though the class has others', async () => {
  // Both subjects belong to Section 7 now. A search for the class alone would find load 7 first;
  // the page was opened with load 8 and must stay with its subject.
  const ofClass = loads.map((load) => ({ ...load, section_id: 7, section: loads[0]?.section }));
  const nextTerm = ofClass.map((load) => ({ ...load, period: 2 }));
  answers['get /tavrel/loads'] = () => ({ data: { data: { data: [...ofClass, ...nextTerm] } } });
  answers['get /tavrel/class-records/8'] = ({ params }) => ({
    data: { data: testRecord({ load: 8, term: Number(params.period) }) },
  });
  const { router } = await openInWorkspace(<ClassRecordPage />, '/class-record?load=8&period=1', { actorId });
  await expect.element(score(1)).toBeVisible();
  await page.getByLabelText('Term', { exact: true }).selectOptions('Term 2');
  await expect.element(page.getByRole('tab', { name: 'Term 2', selected: true })).toBeVisible();
  expect(router.state.location.search).toBe('?load=8&period=2');
});

test('opened from the menu on the first day of a term, a page of last week leads to the new record', async () => {
  onTestFinished(setClock(() => new Date('2026-09-11T15:00:00+08:00')));
  const terms = [1, 2].map((period) => ({ ...testRecord({ load: 7 }).load, period, subject_id: 7 }));
  // Names the load and term for a visit without a query. The answer reads this variable at each
  // request, so a later assignment changes the next reply.
  let opens_first = { load: 7, period: 1 };
  answers['get /tavrel/loads'] = () => ({ data: { data: { data: terms, opens_first } } });
  answers['get /tavrel/class-records/7'] = ({ params }) => ({
    data: { data: testRecord({ load: 7, term: Number(params.period) }) },
  });
  const { router } = await openInWorkspace(<ClassRecordPage />, '/class-record', { actorId });
  await expect.poll(() => router.state.location.search).toBe('?load=7&period=1');
  setClock(() => new Date('2026-09-14T07:00:00+08:00'));
  opens_first = { load: 7, period: 2 };
  // The link in the menu has no query. The period has to come from the new reply, not from what
  // this page showed last week.
  await router.navigate('/class-record');
  await expect.poll(() => router.state.location.search).toBe('?load=7&period=2');
});

test('leads on from what was chosen last', async () => {
  answerFromRecord();
  answers['get /tavrel/loads'] = () => ({
    data: { data: { data: [...loads, ...loads.map((load) => ({ ...load, period: 2 }))] } },
  });
  for (const load of [7, 8]) {
    answers[`get /tavrel/class-records/${load}`] = ({ params }) => ({
      data: { data: testRecord({ load, term: Number(params.period) }) },
    });
  }
  const { router } = await openPage();
  await expect.element(score(1)).toBeVisible();
  await page.getByRole('tab', { name: 'Term 2' }).click();
  await page.getByLabelText('Section', { exact: true }).selectOptions('Section 8');
  await expect.element(page.getByRole('heading', { name: 'Subject 8' })).toBeVisible();
  // Record 8 opens in Term 2, the term chosen before the section, though the page began in Term 1.
  expect(router.state.location.search).toBe('?load=8&period=2');
});

test('does not call the user back to a term chosen before another page', async () => {
  answerFromRecord();
  const { router } = await openPage();
  await expect.element(score(1)).toBeVisible();
  let answerLate = () => {};
  answers['get /tavrel/loads'] = () =>
    new Promise((resolve) => {
      answerLate = () => resolve({ data: { data: { data: [{ ...loads[0], period: 2 }] } } });
    });
  await page.getByLabelText('Term', { exact: true }).selectOptions('Term 2');
  // Choosing a term reads the loads a second time. The user leaves while that reading is still
  // open, so the reply finds another page.
  await vi.waitFor(() => expect(sent('/loads')).toHaveLength(2));
  await router.navigate('/attendance');
  await expect.element(page.getByText('Another page')).toBeVisible();
  answerLate();
  await shortly();
  expect(router.state.location.pathname).toBe('/attendance');
});

test('the back button leaves an open dialog with its own record', async () => {
  answerFromRecord();
  answerFromRecord(testRecord({ load: 8 }));
  const { router } = await openPage();
  await router.navigate('/class-record?load=8&period=1');
  await expect.element(page.getByRole('heading', { name: 'Subject 8' })).toBeVisible();
  await page.getByRole('button', { name: /^Quiz 1/ }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // Both records have a Quiz 1, so a dialog left open from Subject 8 would look as if it belonged
  // to Subject 7.
  await router.navigate(-1);
  await expect.element(page.getByRole('heading', { name: 'Subject 7' })).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('never shows the late reply of one record under another', async () => {
  answerFromRecord(testRecord({ load: 8 }));
  let answerLate = (_reply: Answer) => {};
  answers['get /tavrel/class-records/7'] = () =>
    new Promise((resolve) => {
      answerLate = resolve;
    });
  const { router } = await openPage();
  await expect.element(page.getByText('Opening class record')).toBeVisible();
  await router.navigate('/class-record?load=8&period=1');
  await expect.element(page.getByRole('heading', { name: 'Subject 8' })).toBeVisible();
  // The record that was asked for first answers last. By then the address names record 8, and the
  // reply must not replace what is shown.
  answerLate({ data: { data: testRecord() } });
  await shortly();
  await expect.element(page.getByRole('heading', { name: 'Subject 8' })).toBeVisible();
});

test('keeps two offline saves as one waiting write, and shows them over what the server still has', async () => {
  answerFromRecord();
  answers['put /tavrel/class-records/7/scores'] = () => 'unreachable';
  const { screen } = await openPage();
  await type(1, '15');
  await expect.element(page.getByText('Saved offline; synchronization is queued.')).toBeVisible();
  await type(2, '16');
  await page.getByRole('button', { name: 'Save scores' }).click();
  await expect.element(page.getByText(/encrypted on this device and queued/)).toBeVisible();
  const waiting = (await listOfflineOperations(actorId)).map(({ payload }) => payload as ScoresWrite);
  // The outer list has one entry, so a single write is waiting; the inner one shows that it took
  // up the second score beside the first.
  expect(waiting.map(({ scores }) => scores.map((entry) => entry.score))).toEqual([[15, 16]]);
  // Each keeps its own time: a correction made elsewhere in between must not fall to the older score.
  const [first = '', second = ''] = waiting[0]?.scores.map(({ recorded_at }) => recorded_at) ?? [];
  // The second score was typed after the first had been queued, which the pause before the
  // autosave puts well apart. One common time for both would give a difference of 0.
  expect(Date.parse(second) - Date.parse(first)).toBeGreaterThan(500);

  // Opened anew, the page reads a record with 1 for both learners. The 15 and the 16 can come only
  // from the write that waits on the device.
  await screen.unmount();
  await openPage();
  await holds(1, 15);
  await holds(2, 16);
});

/** Lets the official print open in a frame; answers what stands on it. */
function catchPaper() {
  // The frame's window takes the place of the one that `window.open` would give, so the printed
  // document can be read from here.
  const frame = document.body.appendChild(document.createElement('iframe'));
  const paper = frame.contentWindow as Window;
  // Keeps the browser's print dialog from opening during the test.
  vi.spyOn(paper, 'print').mockReturnValue();
  const open = vi.spyOn(window, 'open').mockReturnValue(paper);
  onTestFinished(() => {
    open.mockRestore();
    frame.remove();
  });
  // The first row after a group heading: number, name and the first two scores. As long as nothing
  // has been printed, the list is empty.
  const firstPrinted = () =>
    [...paper.document.querySelectorAll('.group + tr td')].slice(0, 4).map((cell) => cell.textContent);
  // Undefined while the paper has no title, so a check for false also proves that a title was
  // printed.
  const isIncomplete = () =>
    paper.document.querySelector('.document-title')?.textContent?.includes('INCOMPLETE');
  return { open, firstPrinted, isIncomplete };
}

test('prints the scores from which the grades follow, not those that still wait on the device', async () => {
  answerFromRecord();
  answers['put /tavrel/class-records/7/scores'] = () => 'unreachable';
  const { screen } = await openPage();
  await type(1, '15');
  await expect.element(page.getByText('Saved offline; synchronization is queued.')).toBeVisible();
  await screen.unmount();
  await openPage();
  await holds(1, 15);

  const { firstPrinted, isIncomplete } = catchPaper();
  await press('Official print / PDF');
  // The screen shows 15, but the server's grades still follow from the 1, and that is what the
  // paper must show. The title says that something is missing.
  await vi.waitFor(() => expect(firstPrinted()).toEqual(['1', 'Learner 1', '1', '1']));
  expect(isIncomplete()).toBe(true);
});

test('prints the score typed last, which is still on its way when the button is pressed', async () => {
  answerFromRecord();
  await openPage();
  const { firstPrinted, isIncomplete } = catchPaper();
  // The paper is caught before typing, so that nothing comes between the key and the button. The
  // 15 has to be saved first for the print to be complete.
  await type(1, '15');
  await press('Official print / PDF');
  await vi.waitFor(() => expect(firstPrinted().slice(0, 3)).toEqual(['1', 'Learner 1', '15']));
  expect(isIncomplete()).toBe(false);
});

test('prints what another device has changed since, in one window, and keeps the scores on the screen', async () => {
  const record = answerFromRecord();
  await openPage();
  await score(1).click();
  // A change elsewhere: the paper must show the 7 from a new reading, while the screen stays at 1.
  for (const learner of record.students) learner.scores = { 1: 7 };
  const { open, firstPrinted } = catchPaper();
  // Two quick clicks stand for an impatient user; the second must not open another window.
  await page.getByRole('button', { name: 'Official print / PDF' }).dblClick();
  await vi.waitFor(() => expect(firstPrinted().slice(0, 3)).toEqual(['1', 'Learner 1', '7']));
  await holds(1, 1);
  expect(open).toHaveBeenCalledOnce();
});

test('prints the record it has when the school does not answer in time', async () => {
  answerFromRecord();
  await openPage();
  await holds(1, 1);
  const { open, firstPrinted, isIncomplete } = catchPaper();
  // This reading never ends, so the print has to rely on its own time limit, which the held timers
  // put off until `patience()`.
  answers['get /tavrel/class-records/7'] = () => new Promise(() => {});
  const patience = holdTimers();
  await press('Official print / PDF');
  // The window opens with the press and not after the wait: browsers tend to block a window that
  // no longer follows directly from a click. It stays empty until the record is settled.
  expect(open).toHaveBeenCalledOnce();
  expect(firstPrinted()).toEqual([]);
  patience();
  await vi.waitFor(() => expect(firstPrinted().slice(0, 3)).toEqual(['1', 'Learner 1', '1']));
  expect(isIncomplete()).toBe(false);
});

test('prints no record that the school no longer gives to this reader, and says why', async () => {
  answerFromRecord();
  await openPage();
  await holds(1, 1);
  const { firstPrinted } = catchPaper();
  const message = 'Liza Abueva has it now.';
  // A refusal is not a silence. When no answer comes, the record on the screen is printed; after a
  // 403 nothing may be, although the page still has that record.
  answers['get /tavrel/class-records/7'] = () => ({ status: 403, data: { message } });
  await press('Official print / PDF');
  await expect.element(page.getByRole('dialog').getByText(message)).toBeVisible();
  expect(firstPrinted()).toEqual([]);
});

test('an adviser reads that a term is not released yet, not that it has no assessments', async () => {
  // The server sends an adviser no items for such a term. The empty list alone looks like a term
  // without assessments, so the text has to go by more than that.
  const withheld = { viewer_mode: 'adviser' as const, can_edit: false, items: [] };
  answerFromRecord({ ...testRecord(), ...withheld });
  const { screen } = await openPage();
  await screen.getByRole('button', { name: /L01, Ana/ }).click();
  await expect.element(screen.getByText('The scores of Term 1 are not released yet.')).toBeVisible();
});

test('delivers the scores that waited on the device before it finalizes', async () => {
  answerFromRecord();
  const arrives = answers['put /tavrel/class-records/7/scores'];
  answers['put /tavrel/class-records/7/scores'] = () => 'unreachable';
  answers['put /tavrel/class-records/7/finalization'] = () => ({ data: { message: 'Term 1 is final.' } });
  await openPage();
  await type(1, '15');
  await expect.element(page.getByText('Saved offline; synchronization is queued.')).toBeVisible();
  await page.getByRole('button', { name: 'Finalize term grades' }).click();
  await expect.element(page.getByText(/have not yet reached the server/)).toBeVisible();
  // With a score still waiting, the page explains itself and doesn't get as far as the question.
  expect(sent('/finalization')).toHaveLength(0);
  await page.getByRole('button', { name: 'Okay' }).click();

  // The connection is back. The next attempt to finalize has to bring the 15 along; nobody types
  // it again or presses the save button.
  if (arrives) answers['put /tavrel/class-records/7/scores'] = arrives;
  await press('Finalize term grades');
  await press('Finalize');
  await expect.element(page.getByText(/^Term 1 is final/)).toBeVisible();
  expect(scoresOf(sent('/scores').at(-1))).toMatchObject([{ student_id: 1, score: 15 }]);
});

test('a save whose answer was lost shows what the school has now, not what it had then', async () => {
  const record = answerFromRecord();
  const path = 'put /tavrel/class-records/7/scores';
  const save = answers[path];
  let first: Answer = {};
  answers[path] = async (request) => {
    // The server does store the 15 and only its reply is lost. To the page this looks like a write
    // that never arrived, so it stays in the queue. The reply is kept to be given again.
    first = (await save?.(request)) ?? first;
    return 'unreachable' as const;
  };
  await openPage();
  await type(1, '15');
  await expect.element(page.getByText('Saved offline; synchronization is queued.')).toBeVisible();
  // Corrected on another device meanwhile; the server repeats its first answer.
  record.students[0] = { ...record.students[0], scores: { 1: 18 } } as (typeof record.students)[0];
  // A server that recognizes a repeated write may answer as it did at first, here with the 15. The
  // 18 can reach the screen only if the page doesn't take that reply for the present state.
  answers[path] = () => first;
  await replayOfflineQueue(actorId);
  await holds(1, 18);
});

test('says so when the server refuses scores that waited on the device', async () => {
  answerFromRecord();
  answers['put /tavrel/class-records/7/scores'] = () => 'unreachable';
  await openPage();
  await type(1, '15');
  await expect.element(page.getByText('Saved offline; synchronization is queued.')).toBeVisible();
  answers['put /tavrel/class-records/7/scores'] = () => ({ status: 422, data: { message: 'Too late.' } });
  // The queue is sent while the page is open, and the page must hear of the refusal. The 15 stays
  // in its field, as it is saved nowhere else.
  await replayOfflineQueue(actorId);
  await expect.element(page.getByText(/Autosave did not finish. Too late./)).toBeVisible();
  await holds(1, 15);
});

test('a late reload from the kept copy takes nothing from whoever is typing', async () => {
  answerFromRecord({ ...testRecord(), can_publish_partial_grades: true, show_partial_grades: true });
  answers['put /tavrel/class-records/7/publication'] = () => ({ data: { message: 'Hidden.' } });
  await openPage();
  await expect.element(score(1)).toBeVisible();
  let answerLate = () => {};
  answers['get /tavrel/class-records/7'] = () =>
    new Promise((resolve) => {
      // The reading fails late, and the page then falls back on the copy that the device has kept.
      answerLate = () => resolve('unreachable');
    });
  await press('Hide partial grades');
  await vi.waitFor(() => expect(sent('/7')).toHaveLength(2));
  // Stops in the middle of a number. The fallback arrives now, before the 5.
  await type(1, '1');
  answerLate();
  await expect.element(page.getByText(/^Working offline · secured/)).toBeVisible();
  await expect.element(page.getByText('Hidden.')).toBeVisible();
  // The 5 must join the 1 to make 15. Had the reload renewed the field or moved the focus, the
  // digits would be separated or lost.
  await userEvent.keyboard('5{Enter}16');
  expect(page.getByRole('dialog').query()).toBeNull();
  await holds(1, 15);
  await holds(2, 16);
});

test('the mouse that moves after a rest brings what another device has changed', async () => {
  const record = answerFromRecord();
  await openPage();
  await holds(2, 1);
  // The window of a test run need not have the focus, so it is made to say that it has.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => hasFocus.mockRestore());
  Object.assign(record.students[1]?.scores ?? {}, { 1: 9 });
  const start = performance.now();
  const move = (seconds: number, pointerType = 'mouse') => {
    const event = new PointerEvent('pointermove', { pointerType });
    // An event's time can't be set through its constructor. With a property of its own, a rest of
    // a minute takes no time here.
    Object.defineProperty(event, 'timeStamp', { value: start + seconds * 1_000 });
    window.dispatchEvent(event);
  };
  // Short gaps bring no reading, and neither does the touch at 60; the one request so far opened
  // the page.
  for (const second of [15, 30]) move(second);
  move(60, 'touch');
  await shortly();
  expect(sent('/7')).toHaveLength(1);
  // At 90, the mouse moves for the first time in a minute, and that brings a reading. The move at
  // 91 must not add another, so the count ends at 2.
  for (const second of [90, 91]) move(second);
  await holds(2, 9);
  expect(sent('/7')).toHaveLength(2);
});

test('without connection, the term filter goes by the loads that are kept', async () => {
  answerFromRecord();
  const ofTerms = [...loads, ...loads.map((load) => ({ ...load, period: 2 }))];
  answers['get /tavrel/loads'] = () => ({ data: { data: { data: ofTerms } } });
  const { router } = await openPage();
  await expect.element(score(1)).toBeVisible();
  answers['get /tavrel/loads'] = () => 'unreachable';
  answers['get /tavrel/class-records/7'] = () => ({ data: { data: testRecord({ term: 2 }) } });
  await page.getByLabelText('Term', { exact: true }).selectOptions('Term 2');
  await expect.element(page.getByRole('tab', { name: 'Term 2', selected: true })).toBeVisible();
  expect(router.state.location.search).toBe('?load=7&period=2');
  // Now nothing answers at all: the way back and the record of Term 1 both have to come from what
  // the device has kept.
  answers['get /tavrel/class-records/7'] = () => 'unreachable';
  await page.getByLabelText('Term', { exact: true }).selectOptions('Term 1');
  await holds(1, 1);
});

test('a rubric that lacks points waits with the autosave, and is sent when its user saves', async () => {
  const record = testRecord();
  // Two criteria of 10 points make up the item's 20. The test fills in one of them, which leaves
  // the rubric without all its points.
  const rubric_criteria = ['Content', 'Delivery'].map((id) => ({
    ...{ id, criterion: id, points: 10, description: null },
  }));
  Object.assign(record.items[0] ?? {}, {
    component: 'performance_task',
    rubric_enabled: true,
    rubric_criteria,
  });
  answerFromRecord(record);
  await openPage();
  const rubric = page.getByRole('button', { name: /rubric for Quiz 1/ }).first();
  await expect.element(rubric).toHaveAccessibleDescription('1 of 20');
  await rubric.click();
  await page.getByLabelText('Learner 1 Content').click();
  await userEvent.keyboard('8o');
  await expect.element(page.getByText('“8o” is no number. What stood there before stays.')).toBeVisible();
  // Backspace turns “8o” into 8, which counts as typed.
  await userEvent.keyboard('{Backspace}{Enter}');
  await page.getByLabelText('Learner 1 Content').click();
  // A slip that is undone at once must leave the 8 as it was.
  await userEvent.keyboard('q{Backspace}');
  await expect.element(page.getByRole('dialog').getByText('Waiting to autosave…')).toBeVisible();
  // Even a run of the queue sends nothing, because Delivery has no points yet and the user may
  // still be at it.
  await replayOfflineQueue(actorId);
  expect(sent('/scores')).toHaveLength(0);
  await press('Save rubric now');
  await expect.poll(() => sent('/scores')).toHaveLength(1);
  // Saved by hand, the rubric goes out as it is: 8 points in all, with Content alone among the
  // criteria.
  expect(scoresOf(sent('/scores')[0])).toMatchObject([
    { student_id: 1, score: 8, rubric_scores: { Content: 8 } },
  ]);
});

test('partial grades reach the families only after a question', async () => {
  answerFromRecord({ ...testRecord(), can_publish_partial_grades: true });
  answers['put /tavrel/class-records/7/publication'] = () => ({ data: { message: 'Shown.' } });
  await openPage();
  await press('Show partial grades');
  await press('Cancel');
  // Families would see the grades at once, so a cancelled question must send nothing.
  expect(sent('/publication')).toHaveLength(0);
  await press('Show partial grades');
  await press('Show to families');
  await expect.element(page.getByText('Shown.')).toBeVisible();
});

test('who changes the weights reads in which term they count', async () => {
  answerFromRecord();
  answers['put /tavrel/class-records/7/weights'] = () => ({ data: {} });
  await openPage();
  // The button has the weights in force as its name, in the form that `weightsLine` gives.
  await press('WW 40% · PT 40% · EX 20%');
  await expect.element(page.getByText('They count in Term 1 alone.')).toBeVisible();
  await press('Save weights');
  // The body is JSON text, so the term is looked for as text. Until the request is there, the
  // check is repeated.
  await expect.poll(() => sent('/weights')[0]?.data).toContain('"period":1');
});

test('renders one row for a typed score, however large the class', async () => {
  answerFromRecord(testRecord({ learners: 60, items: 30 }));
  await openPage();
  await score(30, 15).click();
  // Cleared after the click, so that the renderings for opening the page and moving the focus
  // don't count.
  vi.mocked(LearnerButton).mockClear();
  const pause = holdTimers();
  await userEvent.keyboard('7');
  await expect.element(page.getByText('Waiting to autosave…')).toBeVisible();
  // One of 60 rows. The held timers keep the autosave from adding renderings before this count.
  expect(LearnerButton).toHaveBeenCalledTimes(1);
  pause();
  // After the save, only the learner whose grades have changed.
  await expect.element(page.getByText('Saved automatically.')).toBeVisible();
  // The reply is a fresh copy in which every learner is a new object, so the page has to tell by
  // content who has changed. The count goes on from the one above, and a rendering of all rows
  // would exceed 60.
  expect(vi.mocked(LearnerButton).mock.calls.length).toBeLessThan(5);
});

test('on a phone, the chosen scores keep their place when the keyboard leaves a page wider than high', async () => {
  const record = answerFromRecord();
  // An item of another component, whose column shows whether the page has room for more than the
  // chosen scores.
  record.items.push({ id: 3, component: 'performance_task', title: 'Project', highest_possible_score: 50 });
  const others = page.getByRole('button', { name: /^Project/ });
  await openPage();
  await expect.element(others).toBeVisible();
  await page.viewport(390, 780);
  await expect.element(others).not.toBeInTheDocument();
  await score(1).click();
  // The keyboard takes half of the height, and 390 by 360 is wider than high, like a phone on its
  // side. Going by shape alone, the page would bring back the other scores and take the field from
  // under the user's fingers.
  await page.viewport(390, 360);
  await shortly();
  expect(others.query()).toBeNull();
  await expect.element(score(1)).toHaveFocus();
});
