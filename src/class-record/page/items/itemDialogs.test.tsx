/*
 * Runs the class record page in a real browser against a small server kept in memory. Reads are
 * answered from `record`; writes change it through `applyWrite`, unless a test has put another
 * answer in `writes`. Tests therefore prepare `record` before they open the page, and alter it
 * afterwards to play a colleague or another tab. Everything shared is set anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setAuthToken } from '@/app/http/apiClient';
import { digestOf, formerValuesHeader } from '@/app/http/formerValues';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { listOfflineOperations } from '@/app/offline/operations';
import { replayOfflineQueue } from '@/app/saving/sender';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { GradeItemDraft } from '../../api';
import type { ClassRecord } from '../../types';
import { ClassRecordPage } from '../ClassRecordPage';
import { testRecord } from '../testRecord';

/**
 * This is the server's copy, not the page's: a change made here shows only after the page has read
 * again.
 */
let record: ClassRecord;
let server: ReturnType<typeof startTestServer>;
/** In place of what the server would do with a write. */
let writes: ReturnType<NonNullable<Parameters<typeof startTestServer>[0]>>;
let actorId = 300;

const items = '/tavrel/class-records/7/items';
/**
 * A function, because the list of requests grows while a test runs.
 */
const sentWrites = () => server.requests.filter(({ method }) => method !== 'get');
/**
 * A missing request or body reads as an empty object, so the expectation fails with a comparison
 * instead of a parsing error.
 */
const bodyOf = (request: SentRequest | undefined) => JSON.parse(request?.data ?? '{}');

beforeEach(async () => {
  // The helpers type a title right after the form opens, and the title takes the focus by itself
  // only when the page isn't narrow.
  await page.viewport(1440, 900);
  // Unsent writes outlive a test: each has a user of its own.
  actorId += 1;
  // What waits on the device stays there until a test sends it.
  setAuthToken(null);
  record = testRecord();
  writes = undefined;
  server = startTestServer(async (request) => {
    // An answer in `writes` replaces `applyWrite` altogether, so `record` stays as it was.
    if (request.method !== 'get') return (await writes) ?? applyWrite(request);
    if (request.url === '/tavrel/loads') return { data: { data: { data: [{ ...record.load, period: 1 }] } } };
    if (request.url === '/tavrel/exams') {
      // Both share title and subject; only the second has a term, which makes it “Science ·
      // Midterm · Term 2” in the list of a Term 1 record.
      const exam = { title: 'Midterm', subject_name: 'Science', max_grade: 60 };
      return {
        data: {
          data: [
            { ...exam, id: 4 },
            { ...exam, id: 5, term: 2 },
          ],
        },
      };
    }
    // The copy keeps the page from seeing later changes to `record` without a request, which
    // several tests rely on.
    return { data: { data: request.url === '/tavrel/calendar' ? {} : structuredClone(record) } };
  });
});

/** Keeps the record as a server would, as far as titles go. */
function applyWrite({ method, url, data }: SentRequest) {
  // “…/items/2” gives 2. A post has no id at the end and gives NaN, which its branch doesn't use.
  const id = Number(url.split('/').at(-1));
  const draft = JSON.parse(data ?? '{}') as GradeItemDraft;
  // Every post is taken for a new item, whatever its address. The tests of the import set `writes`
  // for that reason.
  if (method === 'post') {
    const added = { ...draft, id: 50 + record.items.length };
    record.items.push(added);
    return { data: { data: { id: added.id } } };
  }
  // The draft is laid over the stored item, so fields that the form doesn't send survive.
  if (method === 'put')
    record.items = record.items.map((item) => (item.id === id ? { ...item, ...draft } : item));
  if (method === 'delete') record.items = record.items.filter((item) => item.id !== id);
  return { data: {} };
}

const openPage = () => openInWorkspace(<ClassRecordPage />, '/class-record?load=7&period=1', { actorId });
/**
 * Matches the beginning of the name only, as more may follow the title.
 */
const heading = (title: string) => page.getByRole('button', { name: new RegExp(`^${title}`) });
/**
 * The button that opens a form and the one that submits it can share a name, such as “Add item”.
 * The last one is taken, which is the dialog's while it is open.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();

/**
 * The score is typed last because Enter submits from the field in focus. Clicking that field
 * selects its content, so 15 replaces what stood there instead of being added to it.
 */
async function addQuiz(day = '') {
  await openPage();
  await press('Add item');
  await userEvent.keyboard('Quiz 9');
  if (day) await page.getByLabelText('Date given').fill(day);
  await page.getByLabelText('Highest possible score').click();
  await userEvent.keyboard('15{Enter}');
}

test('adds a quiz by its title and highest score alone, from the keyboard', async () => {
  await addQuiz();
  await expect.element(page.getByText('Assessment item added.')).toBeVisible();
  expect(sentWrites().map(({ method, url }) => [method, url])).toEqual([['post', items]]);
  expect(bodyOf(sentWrites()[0])).toMatchObject({ period: 1, title: 'Quiz 9', highest_possible_score: 15 });
  await expect.element(heading('Quiz 9')).toBeVisible();
});

// Only the title is typed: the component comes from the open tab, and the other required fields
// already hold values.
test('a new item counts in the component whose tab is open', async () => {
  await openPage();
  await page.getByRole('tab', { name: 'Examinations' }).click();
  await press('Add item');
  await userEvent.keyboard('Term Examination{Enter}');
  await expect.element(page.getByText('Assessment item added.')).toBeVisible();
  expect(bodyOf(sentWrites()[0])).toMatchObject({ title: 'Term Examination', component: 'quarterly_exam' });
});

/** The column of the new quiz comes once the function that this answers is called. */
async function addQuizSlowly() {
  const answer = server.answer;
  let readRecord = () => {};
  server.answer = async (request) => {
    // Reads made while the page opens come before the write and pass at once. Those after it are
    // held back, which leaves the page with a saved item but no column yet.
    const isLate = request.method === 'get' && sentWrites().length === 1;
    if (isLate) await new Promise<void>((resolve) => (readRecord = resolve));
    return answer(request);
  };
  await addQuiz();
  // `readRecord` is replaced when the held read arrives. Returning the variable itself would hand
  // out the empty function from the start.
  return () => readRecord();
}

test('who has added an item goes on with its first score', async () => {
  const readRecord = await addQuizSlowly();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Faster than the column.
  await userEvent.keyboard('9{Enter}');
  // The early Enter must not reach the button that opened the form, which would open it again.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  readRecord();
  await expect.element(page.getByRole('textbox', { name: /^L01.*, Quiz 9/ })).toHaveFocus();
  // Enter goes on to the next learner, so 12 belongs to L01 and 14 to L02. The 9 typed too early
  // is stored nowhere.
  await userEvent.keyboard('12{Enter}14{Enter}');
  await expect.element(page.getByLabelText(/^L01.*, Quiz 9, 12 of 15/)).toBeVisible();
  await expect.element(page.getByLabelText(/^L02.*, Quiz 9, 14 of 15/)).toBeVisible();
});

// L01 left on 5 January and the quiz is of 9 January, so the focus goes to L02.
test('the first score of a new item is that of the first learner who is still there', async () => {
  Object.assign(record.students[0] ?? {}, {
    exit_type: 'transferred_out',
    attendance_end_date: '2026-01-05',
  });
  await addQuiz('2026-01-09');
  await expect.element(page.getByRole('textbox', { name: /^L02.*, Quiz 9/ })).toHaveFocus();
});

test('a new column takes nobody out of the cell in which they type meanwhile', async () => {
  const readRecord = await addQuizSlowly();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await page.getByLabelText(/^L02.*, Quiz 2/).click();
  const cell = page.getByRole('textbox', { name: /^L02.*, Quiz 2/ });
  await expect.element(cell).toHaveFocus();
  readRecord();
  // Waiting for the column first is what gives the next line its meaning: before it arrives,
  // nothing could have taken the focus away.
  await expect.element(heading('Quiz 9')).toBeVisible();
  await expect.element(cell).toHaveFocus();
});

test('changes an item', async () => {
  await openPage();
  await heading('Quiz 2').click();
  await press('Edit item details');
  await page.getByLabelText('Title').fill('Long quiz');
  await press('Save changes');
  await expect.element(page.getByText('Assessment item updated.')).toBeVisible();
  expect(sentWrites().map(({ method, url }) => [method, url])).toEqual([['put', `${items}/2`]]);
  await press('Okay');
  await expect.element(heading('Long quiz')).toBeVisible();
});

/** The title that the form of a write began with, and those that its user has sent since, as the server compares them. */
const titlesBefore = ({ headers }: SentRequest) =>
  new URLSearchParams(headers.get(formerValuesHeader) ?? '').getAll('title');

/**
 * Leaves the message about the result open, so a caller who goes on must close it. It looks for
 * “Quiz 2” each time and works only while the column still has that title.
 */
async function rename(title: string) {
  await heading('Quiz 2').click();
  await press('Edit item details');
  await page.getByLabelText('Title').fill(title);
  await press('Save changes');
}

test('who changes an item after a colleague reads what that one saved, and may save again', async () => {
  const answer = server.answer;
  // Plays a colleague who has already saved “Long quiz”. The first save says that its form began
  // with “Quiz 2” and gets the conflict; the second begins with the colleague's title and goes
  // through.
  server.answer = (request) =>
    request.method === 'put' && titlesBefore(request)[0] !== digestOf('Long quiz')
      ? { status: 409, data: { message: 'Changed.', conflicts: { title: { stored: 'Long quiz' } } } }
      : answer(request);
  await openPage();
  await rename('Short quiz');
  await expect.element(page.getByText('Someone else saved “Long quiz” as the title.')).toBeVisible();
  await press('Save changes');
  await expect.element(page.getByText('Assessment item updated.')).toBeVisible();
});

test('an own change that still waits on the device is no colleague’s', async () => {
  writes = 'unreachable';
  await openPage();
  for (const title of ['Short quiz', 'Long quiz']) {
    await rename(title);
    await press('Okay');
  }
  // The second write names both the title its form began with and the one this user has sent
  // since. The server can thus tell “Short quiz” from a colleague's change.
  const [, second] = sentWrites();
  expect(second && titlesBefore(second)).toEqual(['Quiz 2', 'Short quiz'].map(digestOf));
});

test('deletes an item only after its question', async () => {
  await openPage();
  await press('Delete Quiz 2');
  await expect.element(page.getByText('Delete “Quiz 2” and all of its encoded scores?')).toBeVisible();
  await press('Cancel');
  // Cancelling must send nothing; only the button inside the question deletes.
  expect(sentWrites()).toHaveLength(0);
  await press('Delete Quiz 2');
  await press('Delete item');
  await expect.element(heading('Quiz 2')).not.toBeInTheDocument();
  await expect.element(heading('Quiz 1')).toBeVisible();
});

test('tells two items of one title apart by their scores of now', async () => {
  const [first, second] = record.items;
  if (!first || !second) throw new Error('no items');
  // The trailing space makes the titles differ as strings though they look alike, and the question
  // must still tell them apart.
  Object.assign(second, { title: `${first.title} `, highest_possible_score: 25 });
  for (const learner of record.students) learner.scores = { [first.id]: 1 };
  await openPage();
  await expect.element(heading('Quiz 1').first()).toBeVisible();
  const [learner] = record.students;
  // The second item gets its score only after the page has opened. “1 score” in the question
  // therefore proves that the record was read again before asking.
  if (learner) learner.scores = { [first.id]: 1, [second.id]: 7 };
  await page
    .getByRole('button', { name: /^Delete Quiz 1/ })
    .last()
    .click();
  await expect
    .element(page.getByText(/encoded scores\? It is the one with 1 score, out of 25\.$/))
    .toBeVisible();
});

test('says before a shared item is deleted how many scores the other classes have by now', async () => {
  const sharedWith = (scores: number) => [{ section_name: 'Rizal (TechPro)', scores }];
  const [, quiz] = record.items;
  if (quiz) quiz.scores_elsewhere = sharedWith(0);
  await openPage();
  await expect.element(heading('Quiz 2')).toBeVisible();
  // The page opened with 0 scores elsewhere, so the 14 in the question can only come from a new
  // read.
  if (quiz) quiz.scores_elsewhere = sharedWith(14);
  await press('Delete Quiz 2');
  await expect.element(page.getByText(/Rizal \(TechPro\), which has 14 scores for it/)).toBeVisible();
});

test('keeps the form and what was typed when the server refuses', async () => {
  writes = { status: 422, data: { message: 'The term is closed.' } };
  await addQuiz();
  await expect.element(page.getByRole('dialog').getByText('The term is closed.')).toBeVisible();
  await expect.element(page.getByLabelText('Title')).toHaveValue('Quiz 9');
  writes = undefined;
  // The dialog is still open with its text, so this submits the same form again.
  await press('Add item');
  await expect.element(page.getByText('Assessment item added.')).toBeVisible();
});

test('an item added without a connection waits on the device, and has its column once the server has it', async () => {
  writes = 'unreachable';
  await addQuiz();
  await expect.element(page.getByText(/^Assessment item encrypted on this device and queued/)).toBeVisible();
  // The queue is read by user, which is why each test needs an `actorId` of its own.
  expect(await listOfflineOperations(actorId)).toMatchObject([
    {
      description: 'Add class-record item · Quiz 9',
      payload: { title: 'Quiz 9', highest_possible_score: 15 },
    },
  ]);
  // Scores typed next must not press the button that has opened the form.
  await userEvent.keyboard('9{Enter}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await press('Add item');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The new form must not open with the message of the item before it.
  await expect.element(page.getByText(/^Assessment item encrypted/)).not.toBeInTheDocument();
  await press('Cancel');
  writes = undefined;
  // Nothing queued is sent without a token. By now `writes` is cleared too, so the replayed post
  // reaches `applyWrite` and the column can appear without opening the page again.
  setAuthToken('token');
  await replayOfflineQueue(actorId);
  await expect.element(heading('Quiz 9')).toBeVisible();
});

test('who saves an attendance item reads on which days nobody has a mark', async () => {
  // The sentence about days comes from this answer alone; the item sent is an ordinary quiz.
  writes = { data: { data: { id: 60, unmarked_days: ['2026-09-28', '2026-10-05'] } } };
  await addQuiz();
  await expect
    .element(
      page
        .getByRole('dialog')
        .getByText(/^Assessment item added\. Most of the class has no mark on Sep 28 and Oct 5,/),
    )
    .toBeVisible();
});

test('shows an item that another tab has taken to the server', async () => {
  await openPage();
  await expect.element(heading('Quiz 2')).toBeVisible();
  record.items = record.items.map((item) => ({ ...item, title: item.title.replace('Quiz 2', 'Quiz 9') }));
  const otherTab = new BroadcastChannel('school-records-outbox');
  // The channel's name and the address in `done` are what the page listens for. Without this
  // message it would have no reason to read the changed record.
  otherTab.postMessage({ done: items });
  await expect.element(heading('Quiz 9')).toBeVisible();
  otherTab.close();
});

test('imports the scores of an examination', async () => {
  writes = { data: { message: 'Imported.' } };
  await openPage();
  await press('Import Quillet scores');
  await press('Import scores');
  // With neither an examination nor a title, the form is refused before anything is sent.
  expect(sentWrites()).toHaveLength(0);
  await page.getByLabelText('Quillet exam', { exact: true }).selectOptions('Science · Midterm');
  await expect.element(page.getByLabelText('Manual score JSON')).not.toBeInTheDocument();
  await press('Import scores');
  await expect.element(page.getByText('Imported.')).toBeVisible();
  expect(bodyOf(sentWrites()[0])).toMatchObject({
    load_id: 7,
    period: 1,
    exam_id: 4,
    title: 'Midterm',
    highest_possible_score: 60,
    scores: [],
  });
});

test('an examination of another term is imported only after its question', async () => {
  writes = { data: { message: 'Imported.' } };
  await openPage();
  await press('Import Quillet scores');
  await page.getByLabelText('Quillet exam', { exact: true }).selectOptions('Science · Midterm · Term 2');
  await press('Import scores');
  await expect.element(page.getByText(/^An examination of Term 2\./)).toBeVisible();
  await press('Cancel');
  expect(sentWrites()).toHaveLength(0);
  // Cancelling keeps the form and its choice, so the examination needn't be selected again. The
  // confirmed import still goes to period 1, the record's own term, and not to Term 2.
  await press('Import scores');
  await press('Import into Term 1');
  await expect.element(page.getByText('Imported.')).toBeVisible();
  expect(bodyOf(sentWrites()[0])).toMatchObject({ period: 1, exam_id: 5 });
});
