/*
 * Plays examinations through the rendered hall, from the list to the receipt, against a test
 * server. `begin` sets the clock, the server and the page up and takes the learner past the
 * warning to question 1, and each test goes on from there. The server handler puts each submission
 * body into `submissions`, which the tests read to see what was sent and how often. The first
 * submission gets a 409 and later ones the receipt, so a test decides by the refusal text and by
 * its own clicks which way the exam ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { Button } from '@/app/ui/Button';
import { mayLeavePage } from '@/app/ui/unsavedPages';
import { ExamHall } from './ExamHall';
import { findPendingExamSubmission } from './submissionStore';

beforeEach(() => setAuthToken('token'));
// The faked clock and this storage entry both outlive a test, so they are cleared before the next
// one begins.
afterEach(() => {
  vi.useRealTimers();
  localStorage.removeItem('nimbra.exam.submissions.v1');
});

/**
 * Each question has a hidden field with the value 0 beside its text field. The counts of blanks
 * below hold only if that value is not taken for an answer: with slot 1 filled and slot 2 empty,
 * the dialog has to say 1 of 2.
 */
const question = (slot: number) => ({
  slot,
  html: `<input type="hidden" name="q7:${slot}_flagged" value="0">
    <label>Answer <input name="q7:${slot}_answer"></label>`,
});
/**
 * There is no `navigation`, so the attempt takes this for page 0, and the last question offers
 * “Submit exam” rather than another page.
 */
const session = {
  exam: { id: 3, title: 'Term exam' },
  attempt: { id: 7 },
  pages: [{ questions: [question(1), question(2)] }],
};
const receipt = { finished: true, synchronized: true, recorded: true, receipt_id: 31 };

/**
 * Submission bodies in the order in which they reached the server. `begin` empties the list, so
 * counts start at zero in each test.
 */
let submissions: { responses: object; integrity_reason: string | null }[];

/** The first submission is refused; without another reason, since the learner has hardly begun. */
async function begin(refusal = 'The monitor is still initializing.') {
  // `setTimeout` is left real, so that waiting for elements goes on by itself. Intervals, the date
  // and `performance` move only when a test moves them.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date', 'performance'] });
  submissions = [];
  startTestServer(({ url, data }) => {
    if (url.endsWith('/launch')) return { data: { data: { exam_id: 3 } } };
    if (url.endsWith('/session')) return { data: { data: session } };
    // Whatever is neither the launch nor the session lands here and is parsed as a submission.
    submissions.push(JSON.parse(data ?? ''));
    // The body has been added already, so a length of 1 means the first submission; the second one
    // finds 2 and gets the receipt.
    return submissions.length === 1
      ? { status: 409, data: { message: refusal } }
      : { data: { data: receipt } };
  });
  const opened = await openInWorkspace(
    <ExamHall>{({ launch }) => <Button onClick={() => launch({ id: 3 })}>Take exam</Button>}</ExamHall>,
    '/exams',
  );
  const { screen } = opened;
  await screen.getByRole('button', { name: 'Take exam' }).click();
  await expect.element(screen.getByRole('button', { name: 'Begin available in 30s' })).toBeDisabled();
  // The disabled button has to be seen first, since only a mounted warning has an interval to
  // advance. Thirty ticks then take the countdown from 30 to 0.
  vi.advanceTimersByTime(30_000);
  await screen.getByRole('button', { name: 'Begin exam inside Tavrel' }).click();
  await expect.element(screen.getByText('Question 1 of 2.')).toBeVisible();
  return opened;
}

test('an examination from the warning to the receipt; what was answered survives a refusal', async () => {
  const inExam = () => sessionStorage.getItem('nimbra.exam.active');
  const { screen, router } = await begin();
  expect(inExam()).toBe('1');
  // A swipe back to the top would load the page anew.
  expect(getComputedStyle(document.documentElement).overscrollBehaviorY).toBe('contain');
  await screen.getByRole('textbox', { name: 'Answer' }).fill('first');
  // The second tap finds “Submit exam” in the same place.
  await screen.getByRole('button', { name: 'Next question' }).dblClick();
  await expect.element(screen.getByText('Question 2 of 2.')).toBeVisible();
  // The second click must not confirm the dialog that the first one opens. The empty list of
  // submissions below shows that nothing was sent.
  await screen.getByRole('button', { name: 'Submit exam' }).dblClick();
  await expect.element(screen.getByText('1 of 2 questions is blank.')).toBeVisible();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  expect(submissions).toEqual([]);
  await screen.getByRole('textbox', { name: 'Answer' }).fill('second');
  await screen.getByRole('button', { name: 'Submit exam' }).click();
  await screen.getByRole('button', { name: 'Submit now' }).click();
  await expect.element(screen.getByText('Your attempt is still open')).toBeVisible();
  // The text has to be back in its field after the refusal, without the learner typing it again.
  await expect.element(screen.getByRole('textbox', { name: 'Answer' })).toHaveValue('second');
  await screen.getByRole('button', { name: 'Submit exam' }).click();
  await screen.getByRole('button', { name: 'Submit now' }).click();

  await expect.element(screen.getByText('Recording receipt #31.')).toBeVisible();
  expect(submissions[1]?.responses).toMatchObject({ 'q7:1_answer': 'first', 'q7:2_answer': 'second' });
  // What goes out after the refusal is the same body as before, so the refusal neither lost nor
  // changed an answer.
  expect(submissions[1]).toEqual(submissions[0]);
  expect(inExam()).toBeNull();
  await screen.getByRole('button', { name: 'Return to Quillet Courses & Assessments' }).click();
  await expect.element(screen.getByRole('button', { name: 'Take exam' })).toBeVisible();
  // After the receipt the way out is free and sends nothing more: the two submissions are the
  // refused one and the recorded one.
  await router.navigate('/elsewhere');
  expect(submissions).toHaveLength(2);
});

/** Whether the browser would ask before it closes the page. */
function closingAsks(): boolean {
  // `BeforeUnloadEvent` can't be constructed with `new`, hence the older way. The last argument
  // makes it cancelable; without that `preventDefault` would do nothing and the result would be
  // false each time.
  const event = document.createEvent('BeforeUnloadEvent') as BeforeUnloadEvent;
  event.initEvent('beforeunload', false, true);
  window.dispatchEvent(event);
  // Chrome 110 asks for the value alone.
  return event.defaultPrevented && event.returnValue !== '';
}

test('a link out of the exam asks first, and leads on once the exam is handed in', async () => {
  const { screen, router } = await begin();
  expect(closingAsks()).toBe(false);
  await screen.getByRole('textbox', { name: 'Answer' }).fill('first');
  // `performance` moves on by 3,000 ms here, while the date then goes back by a minute. The
  // attempt measures with `performance.now()`, so the page counts as shown for 3 seconds and not
  // for minus 57.
  vi.advanceTimersByTime(3_000);
  // A reply of the school puts the clock right.
  vi.setSystemTime(Date.now() - 60_000);
  void router.navigate('/notifications');
  await expect.element(screen.getByText(/1 of 2 questions is blank/)).toBeVisible();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByRole('textbox', { name: 'Answer' })).toHaveValue('first');
  // The promise settles only when the dialog is answered, so it is kept and awaited after the
  // click on “Cancel”. Awaiting it at once would block the test.
  const signOut = mayLeavePage();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  expect(await signOut).toBe(false);
  expect(closingAsks()).toBe(true);
  // Without a token the page may close unasked, though the exam is still open. The token is put
  // back before the exam goes on.
  setAuthToken(null);
  expect(closingAsks()).toBe(false);
  setAuthToken('token');
  expect(submissions).toEqual([]);

  void router.navigate('/notifications');
  await screen.getByRole('button', { name: 'Submit and leave' }).click();
  await expect.element(screen.getByText('Another page')).toBeVisible();
  expect(closingAsks()).toBe(false);
  // The other page may show before the submission has arrived, so it is waited for. Leaving by a
  // link is handed in with the reason `screen_switch`.
  await vi.waitFor(() => expect(submissions).toMatchObject([{ integrity_reason: 'screen_switch' }]));
  // The next test begins without it.
  await vi.waitFor(async () => expect(await findPendingExamSubmission(1)).toBeUndefined());
});

test('answers that came after those from another device stay until the teacher has read them', async () => {
  // The status is 409 as in the other tests, and only the message differs. Here the learner is led
  // back to the list, where the answers are kept, instead of into the open attempt.
  const refusal = 'This examination was handed in from another device already.';
  const { screen } = await begin(refusal);
  await screen.getByRole('textbox', { name: 'Answer' }).fill('Mitosis');
  await screen.getByRole('button', { name: 'Next question' }).click();
  await screen.getByRole('button', { name: 'Submit exam' }).click();
  await screen.getByRole('button', { name: 'Submit now' }).click();
  await expect.element(screen.getByText(refusal)).toBeVisible();
  await screen.getByRole('button', { name: 'Return to Quillet Courses & Assessments' }).click();
  await expect.element(screen.getByText(refusal)).toBeVisible();
  await screen.getByText('Show the answers to your teacher').click();
  // Question 2 was left blank, so there is a single list item; a second one would make this
  // locator ambiguous.
  await expect.element(screen.getByRole('listitem')).toHaveTextContent('Question 1: Mitosis');
  expect(submissions).toHaveLength(1);
  await screen.getByRole('button', { name: 'Remove' }).click();
  // The notice and the dialog both have a button named “Remove”, so the second click is limited to
  // the dialog.
  await screen.getByRole('dialog').getByRole('button', { name: 'Remove' }).click();
  await expect.element(screen.getByText(refusal)).not.toBeInTheDocument();
});
