/*
 * Runs the attendance dialog of one learner in a browser against a small imitation of the school's
 * server. The server's marks live in `periods`, which the tests read to see what was stored and
 * alter to play a colleague. Replies can be held back to fix the order of events, and
 * `school.answer` can be swapped in the middle of a test for refusals, lost replies and lost
 * connections. The setup before each test makes all of this afresh.
 */
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Locator, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { formerValues, formerValuesHeader } from '@/app/http/formerValues';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { listOfflineOperations } from '@/app/offline/operations';
import type { LearnerPeriod, MarkRecord } from './api';
import { doublePress } from './doublePress';
import { LearnerDayAttendanceDialog } from './LearnerDayAttendanceDialog';

let periods: LearnerPeriod[];
/** The answers that a slow server holds back, for the test to let go. */
let slow: boolean;
/**
 * Nothing is taken out during a test, so the number given to letGo counts all replies held since
 * the test began, not those still waiting.
 */
let held: (() => void)[];
let school: ReturnType<typeof startTestServer>;
let restoreClock = () => {};

function period(schedule_id: number, subject_name: string, rest: Partial<LearnerPeriod> = {}): LearnerPeriod {
  return { schedule_id, subject_name, time_start: '07:30', term: 1, status: null, can_edit: true, ...rest };
}

const whenLetGo = () => new Promise<void>((go) => (slow ? held.push(go) : go()));
/**
 * Waits until exactly that many replies have been held, then lets the newest go. The wait matters:
 * the request may not have reached the server yet when the test gets here.
 */
const letGo = async (count: number) => {
  await vi.waitFor(() => expect(held).toHaveLength(count));
  held.at(-1)?.();
};

/** Keeps marks as the school does: a reply shows what was stored when the request came in. */
async function answer({ method, url = '', data, params }: SentRequest) {
  if (url.endsWith('/history')) {
    // Section 8 stands for one that the learner has left; the last test opens the dialog with it.
    if (params.section_id === 8)
      return { status: 404, data: { message: 'Learner not found in this section.' } };
    // Copied before the wait, so a held reply shows the marks as they were when it was asked for,
    // even if a write changes them meanwhile.
    const reply = structuredClone({ section: { id: 9 }, selected_date_periods: periods });
    await whenLetGo();
    return { data: { data: reply } };
  }
  // A delete names the mark by the id at the end of its address, a put names the period in its
  // body. A whole-day request names no period, so it finds nothing here and leaves `periods` as it
  // was.
  const body = JSON.parse(data ?? '{}') as { attendance_schedule_id?: number; records?: MarkRecord[] };
  const stored = periods.find((entry) =>
    method === 'delete' ? url.endsWith(`/${entry.id}`) : entry.schedule_id === body.attendance_schedule_id,
  );
  const [sent] = body.records ?? [];
  // A record with `amends` only adds a reason to a mark. If the stored status is another one by
  // now, nothing is written and the stored mark goes back under `kept`.
  if (sent?.amends && sent.status !== stored?.status) return { data: { data: { kept: [stored] } } };
  // Both a delete and a put wipe the old mark, so a reason survives a put only if the dialog sends
  // it again. The new id is 500 plus the schedule: Science, schedule 2, becomes 502.
  if (stored) Object.assign(stored, { id: null, status: null, remarks: null });
  if (stored && method === 'put') Object.assign(stored, { id: 500 + Number(stored.schedule_id) }, sent);
  await whenLetGo();
  return {};
}

/** Later than the second half of a double press. */
async function pressAgain(mark: Locator) {
  await new Promise((resolve) => setTimeout(resolve, doublePress));
  await mark.click();
}

const writes = () => school.requests.filter(({ method }) => method !== 'get');
/**
 * One entry for each write, in order; a write without a body, such as a delete, leaves an
 * undefined one.
 */
const records = () => writes().map(({ data }) => data && JSON.parse(data).records?.[0]);

/**
 * Resolves once the periods are on the screen, so tests turn `slow` on after this, or the first
 * reading would be held too. `close` acts as the parent does, by taking `open` away; the dialog's
 * own buttons merely call onClose.
 */
async function open(props: Partial<Parameters<typeof LearnerDayAttendanceDialog>[0]> = {}) {
  const onSaved = vi.fn();
  const dialog = (more = {}) => (
    <LearnerDayAttendanceDialog
      open
      student={{ id: 31, name: 'Ana Reyes' }}
      sectionId={9}
      schoolId={1}
      schoolYearId={2}
      date="2026-10-05"
      onClose={() => {}}
      onSaved={onSaved}
      {...props}
      {...more}
    />
  );
  const screen = await render(dialog(), { wrapper: MemoryRouter });
  const button = (name: string) => screen.getByRole('button', { name, exact: true });
  await expect.element(button('Present for English')).toBeVisible();
  return { screen, button, onSaved, close: () => screen.rerender(dialog({ open: false })) };
}

beforeEach(() => {
  // This moment is where the '07:33' expected as time_in comes from.
  restoreClock = setClock(() => new Date('2026-10-05T07:33:00+08:00'));
  slow = false;
  held = [];
  // One period has a mark with a reason, one has no mark yet, and one is closed to changes.
  periods = [
    period(1, 'English', { id: 501, status: 'absent', remarks: 'b.1 Illness' }),
    period(2, 'Science', { remarks: null }),
    period(3, 'Music', { can_edit: false, calendar_closed: true }),
  ];
  school = startTestServer(answer);
});
afterEach(() => restoreClock());

test('a click saves the mark for the school and section of the learner, the same click again clears it', async () => {
  const { screen, button, onSaved } = await open();
  await button('Present for Science').click();
  await expect.element(screen.getByText('Saved', { exact: true })).toBeVisible();
  expect(JSON.parse(writes()[0]?.data ?? '')).toEqual({
    school_id: 1,
    school_year_id: 2,
    section_id: 9,
    date: '2026-10-05',
    term: 1,
    attendance_schedule_id: 2,
    records: [{ student_id: 31, status: 'present', remarks: null, time_in: '07:33' }],
  });
  expect(onSaved).toHaveBeenCalledOnce();
  // An immediate second click would pass for the other half of a double press, so this waits
  // first.
  await pressAgain(button('Present for Science'));
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(2));
  expect(writes().at(-1)).toMatchObject({ method: 'delete', url: '/tavrel/attendance/records/502' });
  await expect.element(button('Present for Science')).toHaveAttribute('aria-pressed', 'false');
  await expect.element(button('Present for Music')).toBeDisabled();
});

test('a double click writes once', async () => {
  const { button, onSaved } = await open();
  slow = true;
  const late = button('Late for English').element() as HTMLElement;
  // Both presses happen in one go, with no chance to draw in between, so a button disabled by the
  // first press would come too late to stop the second.
  for (const press of [late, late]) press.click();
  await letGo(1);
  await letGo(2);
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce());
  // Matching a list also checks its length, so a second write would fail here.
  expect(records()).toMatchObject([{ status: 'late', remarks: 'b.1 Illness' }]);
});

test('a slow reply leaves what was clicked meanwhile', async () => {
  const { button, onSaved } = await open();
  slow = true;
  await button('Late for English').click();
  await letGo(1);
  // The write has been answered and the reading after it is now held, with its copy of the day
  // made before Science is marked. When that older copy arrives, it must not undo the click on the
  // screen.
  await vi.waitFor(() => expect(held).toHaveLength(2));
  await button('Absent for Science').click();
  await letGo(2);
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce());
  await expect.element(button('Absent for Science')).toHaveAttribute('aria-pressed', 'true');
  await letGo(3);
  await letGo(4);
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(2));
  expect(periods.map(({ status }) => status)).toEqual(['late', 'absent', null]);
});

test('remarks are saved on leaving the row, with a mark of the row, or on closing', async () => {
  const { screen, button, onSaved, close } = await open();
  const remarks = (subject: string) => screen.getByRole('textbox', { name: `Remarks for ${subject}` });
  await remarks('English').fill('fever');
  // The typed reason travels with the mark in a single write, which is why three writes, not four,
  // are expected at the end.
  await button('Late for English').click();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(1));
  await remarks('English').fill('bus');
  // Science has no mark yet, and without one there is no box for remarks.
  await expect.element(remarks('Science')).not.toBeInTheDocument();
  // Focus alone leaves the row of English; a click would mark Science as well.
  (button('Present for Science').element() as HTMLElement).focus();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(2));
  await remarks('English').fill('flood');
  await close();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(3));
  expect(records()).toMatchObject([
    { status: 'late', remarks: 'fever' },
    { status: 'late', remarks: 'bus' },
    { status: 'late', remarks: 'flood' },
  ]);
});

test('a reason leaves the mark its maker’s, and says so when that was corrected meanwhile', async () => {
  const { screen, button } = await open();
  const remarks = screen.getByRole('textbox', { name: 'Remarks for English' });
  const leave = () => (button('Present for Science').element() as HTMLElement).focus();
  await remarks.fill('Dengue');
  leave();
  await expect.element(screen.getByText('Saved', { exact: true })).toBeVisible();
  // An exact match: no time_in is sent with a reason, and `amends` tells the server to keep the
  // mark if its status has changed.
  expect(records()).toEqual([{ student_id: 31, status: 'absent', remarks: 'Dengue', amends: true }]);

  // A colleague corrects the mark on the server while the dialog still shows it as absent. The
  // next reason is then sent for a status that no longer stands, so it must be dropped and the
  // corrected mark shown.
  Object.assign(periods[0] ?? {}, { status: 'late', remarks: null });
  await remarks.fill('Dengue, in hospital');
  leave();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Marked elsewhere meanwhile: that mark stays.');
  await expect.element(button('Late for English')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(remarks).toHaveValue('');
  expect(periods[0]).toMatchObject({ status: 'late', remarks: null });
});

test('a mark that comes back after a slip has its reason again', async () => {
  const { screen, button, onSaved } = await open();
  await button('Present for English').click();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(1));
  // The server lost the reason when Present was stored, so it can only come back from what the
  // dialog remembers.
  await button('Absent for English').click();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(2));
  expect(periods[0]).toMatchObject({ status: 'absent', remarks: 'b.1 Illness' });
  await expect
    .element(screen.getByRole('textbox', { name: 'Remarks for English' }))
    .toHaveValue('b.1 Illness');
});

test('the reason of a mark that still waits on the device goes with it, and the newest one counts', async () => {
  const actorId = 731;
  const { screen, button } = await open({ sf2: { actorId, identity: 'here' } });
  const remarks = screen.getByRole('textbox', { name: 'Remarks for Science' });
  const isSaved = () => expect.element(screen.getByText('Saved', { exact: true })).toBeVisible();
  async function give(reason: string) {
    await remarks.fill(reason);
    (button('Present for English').element() as HTMLElement).focus();
    await isSaved();
  }
  // Readings still work; only writes fail to arrive, so the mark has to wait on the device.
  school.answer = (request) => (request.method === 'get' ? answer(request) : 'unreachable');
  await button('Absent for Science').click();
  await isSaved();
  await give('Fever');
  const waiting = (await listOfflineOperations(actorId)).flatMap(({ payload }) => payload);
  // One operation, not two: the reason has joined the waiting mark instead of queuing behind it.
  expect(waiting).toMatchObject([{ records: [{ status: 'absent', remarks: 'Fever' }] }]);
  school.answer = answer;
  await give('Dengue');
  expect(periods[1]).toMatchObject({ status: 'absent', remarks: 'Dengue' });
  // Had the waiting operation stayed, sending it later would put 'Fever' back over 'Dengue'.
  expect(await listOfflineOperations(actorId)).toEqual([]);
});

test('closing waits for remarks that were just typed, and asks when they do not arrive', async () => {
  const onClose = vi.fn();
  const { screen, close } = await open({ onClose });
  const remarks = screen.getByRole('textbox', { name: 'Remarks for English' });
  const loseConnection = () => {
    school.answer = (request) => (request.method === 'get' ? answer(request) : 'unreachable');
  };
  loseConnection();
  await remarks.fill('fever');
  // Leaving tries to save first. The write can't arrive, so the dialog asks, and Cancel must keep
  // both the dialog and the typed text.
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  expect(onClose).not.toHaveBeenCalled();
  await expect.element(remarks).toHaveValue('fever');

  school.answer = answer;
  slow = true;
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  expect(onClose).not.toHaveBeenCalled();
  // Turned off before the held write is let go, so that later replies pass straight through.
  slow = false;
  await letGo(1);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(periods[0]).toMatchObject({ status: 'absent', remarks: 'fever' });

  loseConnection();
  await remarks.fill('given up');
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('button', { name: 'Discard changes' }).click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledTimes(2));
  // Closing normally saves what was typed, as an earlier test shows; after a discard it must send
  // nothing more.
  const sent = writes().length;
  await close();
  expect(writes()).toHaveLength(sent);
});

test('a refused mark returns to the one before, with the reason on the screen', async () => {
  const { screen, button, onSaved } = await open();
  const refuse = { status: 422, data: { message: 'The school calendar closes this period.' } };
  school.answer = (request) => (request.method === 'get' ? answer(request) : refuse);
  // Absent is already the mark of English, so this press tries to clear it. The refusal has to
  // bring back the status and its reason together.
  await button('Absent for English').click();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('The school calendar closes this period.');
  await expect.element(button('Absent for English')).toHaveAttribute('aria-pressed', 'true');
  await expect
    .element(screen.getByRole('textbox', { name: 'Remarks for English' }))
    .toHaveValue('b.1 Illness');
  expect(onSaved).not.toHaveBeenCalled();
});

test('after a mark without an answer, the pages are read anew once the day is closed', async () => {
  const readAnew = vi.fn();
  const stop = listen('nimbra:maybe-saved', readAnew);
  const { screen, button, close } = await open();
  // A 502 doesn't tell whether the mark was stored. Other pages may therefore be out of date, but
  // they hear of it only after the day is closed.
  school.answer = (request) => (request.method === 'get' ? answer(request) : { status: 502 });
  await button('Present for Science').click();
  await expect.element(screen.getByText('The request could not be completed.')).toBeVisible();
  expect(readAnew).not.toHaveBeenCalled();
  await close();
  await vi.waitFor(() => expect(readAnew).toHaveBeenCalledOnce());
  stop();
});

test.each([
  ['a mark', 'Science', 'absent'],
  ['a mark that is cleared', 'English', null],
])(
  '%s without an answer shows as it is on record, and the same press again changes nothing',
  async (...row) => {
    const [, subject, status] = row;
    const { screen, button } = await open();
    const absent = button(`Absent for ${subject}`);
    // The server does its work first and then loses the reply: the change is on record although
    // the dialog sees a failure.
    school.answer = async (request) => {
      const reply = await answer(request);
      return request.method === 'get' ? reply : { status: 502 };
    };
    await absent.click();
    await expect.element(screen.getByText('The request could not be completed.')).toBeVisible();
    // Science was unmarked, so the press stored absent and the button shows pressed; English was
    // absent, so the press cleared it and the button doesn't.
    await expect.element(absent).toHaveAttribute('aria-pressed', String(status !== null));
    school.answer = answer;
    // The user repeats the press because it seemed to fail. It must mean the same as before: taken
    // as a toggle, it would clear Science again or mark English again.
    await pressAgain(absent);
    await expect.element(screen.getByText('Saved', { exact: true })).toBeVisible();
    expect(periods.find(({ subject_name }) => subject_name === subject)?.status).toBe(status);
  },
);

test('clears only the mark that was seen: one that a colleague has made in its place is shown', async () => {
  const { screen, button } = await open();
  school.answer = (request) => {
    if (request.method !== 'delete') return answer(request);
    // The colleague's mark lands just before the delete is handled, so the server refuses and the
    // dialog has to read the day again to show Late.
    Object.assign(periods[0] ?? {}, { status: 'late' });
    return { status: 409, data: { message: 'Someone else has changed it.' } };
  };
  await button('Absent for English').click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Someone else has changed it.');
  await expect.element(button('Late for English')).toHaveAttribute('aria-pressed', 'true');
  // The delete carries the status that the user saw, by which a server can notice that another
  // mark has taken its place.
  const seen = formerValues({ status: 'absent' })[formerValuesHeader];
  expect(writes()[0]?.headers.get(formerValuesHeader)).toBe(seen);
});

test('the result of a whole day shows at once, and goes when it is refused', async () => {
  // Moved to the afternoon, so that one pattern gives two results: present for English at 07:30
  // and absent for Science at 13:00.
  periods[1] = period(2, 'Science', { time_start: '13:00', remarks: null });
  const { screen, button } = await open();
  school.answer = async (request) => {
    if (request.method === 'get') return answer(request);
    await whenLetGo();
    return { status: 422, data: { message: 'The day is closed.' } };
  };
  slow = true;
  await button('Morning').click();
  await userEvent.click(screen.getByRole('button', { name: 'Apply attendance' }));
  await expect.element(button('Present for English')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(button('Absent for Science')).toHaveAttribute('aria-pressed', 'true');
  // A closed period takes no part in the pattern, not even in the result shown ahead of the reply.
  await expect.element(button('Absent for Music')).toHaveAttribute('aria-pressed', 'false');
  await letGo(1);
  await expect.element(screen.getByText('The day is closed.')).toBeVisible();
  // After the refusal each period returns to its own earlier state: English to absent, Science to
  // no mark.
  await expect.element(button('Absent for English')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(button('Absent for Science')).toHaveAttribute('aria-pressed', 'false');
});

test('a learner who has changed sections is found, and marked in the present one', async () => {
  const { screen, onSaved } = await open({ sectionId: 8 });
  await screen.getByRole('button', { name: 'Morning', exact: true }).click();
  await expect
    .element(
      screen.getByText('Mark Ana Reyes present in the morning and absent in the afternoon on Oct 5, 2026?'),
    )
    .toBeVisible();
  await userEvent.click(screen.getByRole('button', { name: 'Apply attendance' }));
  await expect
    .element(screen.getByText('Morning attendance saved across all scheduled periods.'))
    .toBeVisible();
  // The dialog was opened with section 8, yet the write must name 9, the section that the server
  // gave for the learner.
  expect(JSON.parse(writes()[0]?.data ?? '')).toMatchObject({
    section_id: 9,
    pattern: 'morning',
    student_ids: [31],
  });
  expect(onSaved).toHaveBeenCalledOnce();
});
