/*
 * Runs the daily attendance page in a browser against a test server that keeps marks in memory,
 * and checks what is sent, when, and what the page shows afterwards. A request goes to interrupt
 * first, which a test replaces to refuse, delay or alter an answer; if that gives undefined,
 * answerSchool answers from the shared variables. These hold the marks, the number of learners,
 * the right to edit and the current period, and beforeEach resets them, so a test sets them before
 * the request that should see them. The actor id keeps growing instead, which separates the writes
 * left on the device.
 */
import type { Location } from 'react-router';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { setClock } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { setAuthToken } from '@/app/http/apiClient';
import { formerValues, formerValuesHeader } from '@/app/http/formerValues';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { listOfflineOperations } from '@/app/offline/operations';
import { saveSnapshot } from '@/app/offline/snapshots';
import { replayOfflineQueue } from '@/app/saving/sender';
import { removeOfflineOperation } from '@/app/saving/waitingList';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { holdTimers } from '@/app/ui/testTime';
import { hasTypedForm, watchForms } from '@/app/ui/unfinishedForms';
import { ownSource } from '../announceMarks';
import type { DailyAttendanceSave, DayPatternSave, MarkRecord } from '../api';
import { doublePress } from '../doublePress';
import { PalcButtons } from '../PalcButtons';
import { DailyAttendancePage } from './DailyAttendancePage';

// With spy the real component still draws, and its calls are recorded. The test with sixty
// learners counts them to see how many rows were drawn again.
vi.mock('../PalcButtons', { spy: true });

/**
 * What a test can give in place of the school: a reply with a status or data, a lost connection,
 * or undefined to let answerSchool handle the request.
 */
type Answer = { status?: number; data?: unknown } | 'unreachable' | undefined;

const periods = [
  { class_schedule_id: 1, subject_name: 'English', time_start: '07:30', time_end: '08:15', term: 2 },
  { class_schedule_id: 2, subject_name: 'Science', time_start: '08:15', time_end: '09:00', term: 2 },
];
/**
 * The options come without terms, so the page offers its own three, none of which has a first day.
 */
const sections = [7, 8].map((id) => ({ id, name: `Section ${id}`, grade_level: 7 }));
const options = { sections, terms: [], current_term: 2 };
const today = '2026-10-06';

let server: ReturnType<typeof startTestServer>;
/** What the school has of each period and date, by learner. */
let marks: Record<string, Record<number, string | null>>;
/** When each mark that was sent was made: the latest counts, whichever arrives first. */
let madeAt: Record<string, string>;
/** Answers before the school does, when a test needs it to. */
let interrupt: (request: SentRequest) => Answer | Promise<Answer>;
let learners: number;
let canEdit: boolean;
/** The place of the period that the school opens by itself. */
let current: number;
let actorId = 500;
let restoreClock = () => {};

/**
 * Answers with the period that was asked for, or with the one at current when the request names
 * none that is known. Marks are looked up by date and period, as in “2026-10-06 1”, and a learner
 * without an entry gets null. Remarks are always null here, so a reason that shows up again in a
 * test was kept by the page or the device.
 */
function answerRoster({ params }: SentRequest): Answer {
  const selected =
    periods.find((entry) => entry.class_schedule_id === params.class_schedule_id) ?? periods[current];
  const known = marks[`${params.date} ${selected?.class_schedule_id}`] ?? {};
  const students = Array.from({ length: learners }, (_, index) => {
    // Two digits keep names of one length: learner 5 is L05 and learner 60 is L60, so a search for
    // L01 can't also match L10.
    const lastname = `L${String(index + 1).padStart(2, '0')}`;
    const name = `${lastname}, Ana`;
    const status = known[index + 1] ?? null;
    return {
      id: index + 1,
      name,
      lastname,
      firstname: 'Ana',
      sex: 'F',
      status,
      remarks: null,
      profile_photo_ready: false,
    };
  });
  const section = { section_name: `Section ${params.section_id}` };
  // The time of reading is 00:20 UTC, which is 08:20 in Manila, the time at which beforeEach sets
  // the clock. The test of a silent school expects this very text back in the marks that are sent.
  const roster = {
    term: 2,
    section,
    students,
    schedules: periods,
    selected_schedule: selected,
    can_edit: canEdit,
    read_at: '2026-10-06T00:20:00.000Z',
  };
  return { data: { data: roster } };
}

/**
 * Answers with one day, the first of the range, whatever its end. For the week of Tuesday, October
 * 6, that is Monday, October 5, which is why the tests of the week look for “Oct 5”.
 */
function answerRange({ params }: SentRequest): Answer {
  const students = Array.from({ length: learners }, (_, index) => ({
    id: index + 1,
    records: [
      {
        date: params.start,
        periods: periods.map((entry) => ({
          ...entry,
          id: entry.class_schedule_id,
          status: marks[`${params.start} ${entry.class_schedule_id}`]?.[index + 1] ?? null,
        })),
      },
    ],
  }));
  return { data: { data: { students, dates: [params.start] } } };
}

type SentMark = { date: string; period: number; learner: number; status: string | null; made?: string };

/**
 * Keeps the later of two marks for the same learner, date and period, by comparing their ISO times
 * as text. A mark without a time counts as the empty text: it is stored where no timed mark is
 * known, and dropped where one is. An equal time overwrites.
 */
function takeMark({ date, period, learner, status, made = '' }: SentMark): void {
  const place = `${date} ${period}`;
  const known = madeAt[`${place} ${learner}`];
  if (known && made < known) return;
  madeAt[`${place} ${learner}`] = made;
  // The map is copied and one learner replaced, so what others have marked in the same period
  // stays.
  marks[place] = { ...marks[place], [learner]: status };
}

/**
 * The small school behind the page. Addresses it doesn't know get a 404, among them the history,
 * the monthly form and the geofence, so a test that needs one of these answers it through
 * interrupt. At the daily address, a get reads the roster and anything else is taken as a save.
 */
function answerSchool(request: SentRequest): Answer {
  const { method, url, data = '' } = request;
  if (url === '/tavrel/attendance/options') {
    return { data: { data: options } };
  }
  if (url === '/tavrel/attendance/day-pattern') {
    const { date, student_ids, recorded_at: made } = JSON.parse(data) as DayPatternSave;
    // A day pattern counts as present in both periods for the learners it names, each mark with
    // the pattern's own time. A mark made later than the pattern therefore outlasts it in
    // takeMark, whichever arrives first.
    for (const { class_schedule_id: period } of periods)
      for (const learner of student_ids) takeMark({ date, period, learner, status: 'present', made });
    return { data: { data: { scheduled_periods: 2 } } };
  }
  if (url === '/tavrel/attendance/range') return answerRange(request);
  if (url !== '/tavrel/attendance/daily') return { status: 404 };
  if (method === 'get') return answerRoster(request);
  const { date, class_schedule_id, records } = JSON.parse(data) as DailyAttendanceSave;
  for (const { student_id: learner, status, recorded_at: made } of records)
    takeMark({ date, period: Number(class_schedule_id), learner, status, made });
  return { data: {} };
}

beforeEach(async () => {
  await page.viewport(1440, 900);
  restoreClock = setClock(() => new Date('2026-10-06T08:20:00+08:00'));
  // Unsent writes outlive a test: each has a user of its own.
  actorId += 1;
  setAuthToken(`token-${actorId}`);
  marks = {};
  madeAt = {};
  learners = 3;
  canEdit = true;
  // English opens although 08:20 already lies within Science. Tests in which the school moves on
  // set current to 1 themselves.
  current = 0;
  interrupt = () => undefined;
  // interrupt is looked up at each request, so a replacement works from the next request on,
  // without a new server. Since undefined falls through to the school, an interrupt may also just
  // change a variable or press a button and leave the answer alone.
  server = startTestServer(async (request) => (await interrupt(request)) ?? answerSchool(request));
});
afterEach(() => {
  restoreClock();
  setAuthToken(null);
});

const start = { pathname: '/attendance', search: `?section_id=7&date=${today}` };

/**
 * Opens the page as an adviser with governance rights and waits for the class roster. Tests in
 * which no roster is expected, or which need another viewer, call openInWorkspace themselves,
 * because this wait would fail them.
 */
async function openPage(address: Partial<Location> = start) {
  const access = { isAdviser: true, canManageGovernance: true };
  const opened = await openInWorkspace(<DailyAttendancePage />, address, { actorId, access });
  await expect.element(page.getByRole('region', { name: 'Class roster' })).toBeVisible();
  return opened;
}

/**
 * Holds for learners 1 to 9, because the zero is part of the text. The names begin with “Select”
 * where the row has its checkbox in view; the tests at phone width look for the plain name
 * instead.
 */
const row = (learner: number) => page.getByRole('row', { name: `Select L0${learner}, Ana` });
const markOf = (learner: number, mark: string) => row(learner).getByRole('button', { name: mark });
const period = page.getByLabelText('Nimbra subject / time slot');
/**
 * Collects the puts so far, each with its address beside the fields of its body. It is worked out
 * anew at each call and can be polled; a delete doesn't appear here.
 */
const writes = () =>
  server.requests
    .filter(({ method }) => method === 'put')
    .map(({ url, data = '' }) => ({ url, ...JSON.parse(data) }));
const isSave = ({ method, url }: SentRequest) => method === 'put' && url === '/tavrel/attendance/daily';

// Learner 1 is pressed twice and learner 3 once, which has to end in one save with two records:
// the late mark replaces the present one, and learner 2 is not mentioned. Late takes the clock's
// 08:20 as its time, absent has none. The empty list right after the presses shows that nothing
// leaves before the pause.
test('opens with one options and one roster request, and sends after a pause only what has changed', async () => {
  await openPage();
  expect(server.urls()).toEqual(['/tavrel/attendance/options', '/tavrel/attendance/daily']);
  // In one task: a busy machine may pause between presses for longer than a teacher does.
  for (const mark of [markOf(1, 'P · Present'), markOf(1, 'L · Late'), markOf(3, 'A · Absent')]) {
    (mark.element() as HTMLElement).click();
  }
  expect(writes()).toEqual([]);
  await expect.element(page.getByText('Attendance autosaved.')).toBeVisible();
  expect(writes()).toMatchObject([
    {
      url: '/tavrel/attendance/daily',
      section_id: 7,
      date: today,
      term: 2,
      class_schedule_id: 1,
      records: [
        { student_id: 1, status: 'late', time_in: '08:20', remarks: null },
        { student_id: 3, status: 'absent', time_in: null, remarks: null },
      ],
    },
  ]);
});

// Each row replaces the options or overlays a part of the roster. The last pattern ends at
// “date.”, so advice to add a period, which wouldn't help on a day without classes, would fail it.
test.each<[string, object, object, RegExp]>([
  ['classes', { ...options, sections: [] }, {}, /^No class .* Add your classes in the “Teacher program”/],
  ['a period', options, { schedules: [] }, /^No shared .* Add the period in the “Teacher program”/],
  ['a period on a free day', options, { schedules: [], is_class_day: false }, /^No shared .* date\.$/],
])('tells a teacher without %s where to add it, if that helps', async (_, offered, changed, text) => {
  interrupt = (request) => {
    if (request.url === '/tavrel/attendance/options') return { data: { data: offered } };
    const { data } = answerRoster(request) as { data: { data: object } };
    return { data: { data: { ...data.data, ...changed } } };
  };
  const viewer = { actorId, access: { isStaff: true }, context: { teacher: { id: 4 } } };
  await openInWorkspace(<DailyAttendancePage />, start, viewer);
  await expect.element(page.getByText(text)).toBeVisible();
});

// Three marks are made in three places, and each time the page is left before the autosave is
// waited for. Comparing the whole store, not just the expected entries, shows that no mark was
// also filed under the period, date or section that came next.
test('sends fresh marks to the period, date and section where they were made, however quickly one moves on', async () => {
  await openPage();
  await markOf(1, 'P · Present').click();
  await period.selectOptions('8:15 AM–9:00 AM · Science');
  // The new heading has to be there before the next press, or the mark would still go to English.
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
  await expect.element(markOf(1, 'P · Present')).toHaveAttribute('aria-pressed', 'false');
  await markOf(2, 'A · Absent').click();
  await page.getByLabelText('Date').fill('2026-10-05');
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  await markOf(3, 'L · Late').click();
  await page.getByLabelText('Subsection').selectOptions('Section 8');
  await expect.poll(writes).toHaveLength(3);
  expect(marks).toEqual({
    [`${today} 1`]: { 1: 'present' },
    [`${today} 2`]: { 2: 'absent' },
    '2026-10-05 1': { 3: 'late' },
  });
});

// Absent with a reason is replaced by Present, as by a slip, and then given again. In between the
// page reads the roster anew, in which the school has “present” and no remark, so the reason must
// outlive that reading.
test('a mark that comes back after a slip has its reason again, also once the school has the slip', async () => {
  await openPage();
  const reason = page.getByLabelText('Remarks for L01, Ana');
  await markOf(1, 'A · Absent').click();
  await reason.fill('Dengue');
  await markOf(1, 'P · Present').click();
  await expect.poll(() => marks).toEqual({ [`${today} 1`]: { 1: 'present' } });
  // Counting the requests first shows that the focus really led to another reading before the mark
  // is given again.
  const read = server.urls().length;
  window.dispatchEvent(new Event('focus'));
  await expect.poll(() => server.urls().length).toBeGreaterThan(read);
  await markOf(1, 'A · Absent').click();
  await expect.element(reason).toHaveValue('Dengue');
  await expect
    .poll(() => writes().at(-1)?.records)
    .toMatchObject([{ status: 'absent', time_in: null, remarks: 'Dengue' }]);
});

// The same reason has to survive two more ways of losing it: “Present all” replaces the mark after
// a question, and the visit to Science puts another roster in place of this one. Back in English,
// all three are present, and only a new Absent brings the field with its text back.
test('a reason comes back also after one mark for all, and a look at another period', async () => {
  await openPage();
  const reason = page.getByLabelText('Remarks for L01, Ana');
  await markOf(1, 'A · Absent').click();
  await reason.fill('Dengue');
  await presentAll.click();
  await page.getByRole('button', { name: 'Replace 1 mark' }).click();
  await expect.element(reason).not.toBeInTheDocument();
  await period.selectOptions('8:15 AM–9:00 AM · Science');
  await expect.element(page.getByText('3 unmarked')).toBeVisible();
  await period.selectOptions('7:30 AM–8:15 AM · English');
  await expect.element(page.getByText('All marked')).toBeVisible();
  await markOf(1, 'A · Absent').click();
  await expect.element(reason).toHaveValue('Dengue');
});

// A refusal with 422 belongs to the period in which the marks were made: it must be gone under
// Science and back under English, with the mark still pressed. Once the school accepts saves
// again, the next mark takes the refused one along, so both learners arrive although just one was
// pressed.
test('refused marks stay with their period, with the reason, and go out with the next one', async () => {
  interrupt = (request) =>
    isSave(request) ? { status: 422, data: { message: 'This period is closed.' } } : undefined;
  await openPage();
  await markOf(1, 'P · Present').click();
  await expect.element(row(1).getByText('Not saved: This period is closed.')).toBeVisible();
  await period.selectOptions('8:15 AM–9:00 AM · Science');
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
  await expect.element(page.getByText('This period is closed.')).not.toBeInTheDocument();
  await period.selectOptions('7:30 AM–8:15 AM · English');
  await expect.element(row(1).getByText('Not saved: This period is closed.')).toBeVisible();
  await expect.element(markOf(1, 'P · Present')).toHaveAttribute('aria-pressed', 'true');

  interrupt = () => undefined;
  await markOf(2, 'A · Absent').click();
  await expect.poll(() => marks).toEqual({ [`${today} 1`]: { 1: 'present', 2: 'absent' } });
});

// The refused save is removed from the device's waiting list outside the page. The page has to
// notice this, show the learner unmarked again, and withdraw its line that Present was applied.
test('marks that were refused and taken back are no longer called applied', async () => {
  interrupt = (request) => (isSave(request) ? { status: 422, data: { message: 'Closed.' } } : undefined);
  await openPage();
  await page.getByRole('button', { name: 'P · Present all' }).click();
  await expect.element(row(1).getByText('Not saved: Closed.')).toBeVisible();
  const [refused] = await listOfflineOperations(actorId);
  await removeOfflineOperation(actorId, refused?.id ?? '');
  await expect.element(markOf(1, 'P · Present')).toHaveAttribute('aria-pressed', 'false');
  await expect.element(page.getByText(/^Present applied/)).not.toBeInTheDocument();
});

// The save itself makes the class smaller, so the page can learn of it only from the answer's
// passed_over count and from a reading after the save. The third row must disappear, not stay with
// a mark that was not stored.
test('a mark for who has left the class meanwhile is not called saved, and the page shows the class as it is', async () => {
  await openPage();
  interrupt = (request) => {
    if (!isSave(request)) return undefined;
    learners = 2;
    return { data: { data: { stored: 1, kept: [], passed_over: 1 } } };
  };
  await presentAll.click();
  await expect.element(page.getByText(/1 learner not in this class on that day/)).toBeVisible();
  await expect.element(row(3)).not.toBeInTheDocument();
});

// The right to edit changes while the save is being answered, after the page has read that marking
// is open. The button for all disappears only if the refusal leads to a new reading, and comes
// back only if the accepted save does so too.
test('a refused mark shows that classes were suspended meanwhile, and that they are held once it is taken', async () => {
  await openPage();
  interrupt = (request) => {
    if (!isSave(request)) return undefined;
    canEdit = false;
    return { status: 422, data: { message: 'No classes.' } };
  };
  await markOf(1, 'P · Present').click();
  await expect.element(page.getByText('Not saved: No classes.')).toBeVisible();
  await expect.element(presentAll).not.toBeInTheDocument();

  interrupt = () => undefined;
  canEdit = true;
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect.element(presentAll).toBeVisible();
});

// Follows marks through a lost connection, a restart of the page and their delivery. Learner 1
// goes from Absent to Late while offline, and a colleague's mark for learner 3 arrives before the
// delivery, so the test covers both replacing a waiting mark and leaving alone what others did.
test('keeps marks made without connection on the device, each once, and delivers them to their period', async () => {
  const { screen, router } = await openPage();
  await markOf(1, 'P · Present').click();
  await expect.element(page.getByText('Attendance autosaved.')).toBeVisible();
  interrupt = () => 'unreachable';
  await period.selectOptions('8:15 AM–9:00 AM · Science');
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
  await expect.element(page.getByText(/^Working offline · secured/)).toBeVisible();
  // Learner 1 is present in English, and this must not show through under Science while no roster
  // can be fetched.
  await expect.element(markOf(1, 'P · Present')).toHaveAttribute('aria-pressed', 'false');
  await markOf(1, 'A · Absent').click();
  await markOf(2, 'P · Present').click();
  await expect.element(page.getByText('Saved on this device')).toBeVisible();
  await markOf(1, 'L · Late').click();
  await page.getByRole('button', { name: 'Save now' }).click();
  // The three presses leave one waiting save with two records: Late has replaced Absent for
  // learner 1. A save for each press would send the older mark as well.
  await vi.waitFor(async () => {
    const waiting = (await listOfflineOperations(actorId)).map(
      ({ payload }) => payload as DailyAttendanceSave,
    );
    const sent = waiting.map(({ class_schedule_id, records }) => [
      class_schedule_id,
      records.map(({ student_id, status }) => [student_id, status]),
    ]);
    expect(sent).toEqual([
      [
        2,
        [
          [1, 'late'],
          [2, 'present'],
        ],
      ],
    ]);
  });

  // The phone loads the page anew, still without connection: the period and its marks are there.
  await screen.unmount();
  // The router's address is used rather than start, which names no period and would lead back to
  // English.
  await openPage(router.state.location);
  await expect.element(markOf(1, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(page.getByText('Saved on this device')).toBeVisible();

  // A colleague has marked the third meanwhile: the school's repeated answer doesn't tell.
  marks[`${today} 2`] = { 3: 'absent' };
  interrupt = () => undefined;
  await replayOfflineQueue(actorId);
  expect(marks).toEqual({
    [`${today} 1`]: { 1: 'present' },
    [`${today} 2`]: { 1: 'late', 2: 'present', 3: 'absent' },
  });
  // The delivery doesn't mention learner 3, so this mark can appear only if the page reads the
  // roster after the waiting save has left.
  await expect.element(page.getByText('Saved on this device')).not.toBeInTheDocument();
  await expect.element(markOf(3, 'A · Absent')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(markOf(1, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
});

// The address names term 1 while the roster says term 2. The mark waits on the device, and the
// page is opened again without a term in the address: if the waiting mark were looked up by the
// term of the link, it would not be found.
test('marks that wait stand in their class, also when they were made by a link of another term', async () => {
  interrupt = (request) => (isSave(request) ? 'unreachable' : undefined);
  const { screen } = await openPage({ ...start, search: `${start.search}&term=1` });
  await markOf(1, 'A · Absent').click();
  await expect.element(page.getByText('Saved on this device')).toBeVisible();
  await screen.unmount();
  await openPage();
  await expect.element(markOf(1, 'A · Absent')).toHaveAttribute('aria-pressed', 'true');
});

// The answer for Science is held back until the page has moved on to English of another day.
// Resolving with undefined lets the school answer as usual, just late.
test('never shows the late reply of one period under another', async () => {
  let answerLate = () => {};
  await openPage();
  interrupt = ({ params }) =>
    params.class_schedule_id === 2
      ? new Promise((resolve) => {
          answerLate = () => resolve(undefined);
        })
      : undefined;
  await period.selectOptions('8:15 AM–9:00 AM · Science');
  await expect.element(page.getByText('Loading scheduled attendance')).toBeVisible();
  await page.getByLabelText('Date').fill('2026-10-05');
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  answerLate();
  // Gives the late reply time to arrive. Without the wait, the next check would pass before the
  // reply could do harm.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
});

// At 08:10 English has begun and Science, from 08:15, has not, which is the one period the
// question speaks of. The mark for learner 1 must reach the school before the pattern, since the
// pattern is meant to replace it.
test('sends a fresh mark before a day pattern, and keeps it when it follows another screen', async () => {
  // setClock returns a function that puts the former clock back, and this hands it over to run at
  // the end of the test.
  onTestFinished(setClock(() => new Date('2026-10-06T08:10:00+08:00')));
  await openPage();
  await markOf(1, 'A · Absent').click();
  await page.getByText('Selected · Whole day').click();
  await page.getByRole('group', { name: 'Whole roster' }).getByRole('button', { name: 'Whole day' }).click();
  await expect
    .element(page.getByText('would change 1 mark: L01, Ana. 1 period hasn’t begun yet.'))
    .toBeVisible();
  await page.getByRole('button', { name: 'Apply whole day' }).click();
  await expect
    .element(page.getByText('Whole day attendance applied to all 3 learners across 2 scheduled periods.'))
    .toBeVisible();
  expect(writes().map(({ url }) => url)).toEqual([
    '/tavrel/attendance/daily',
    '/tavrel/attendance/day-pattern',
  ]);
  await expect.element(markOf(1, 'P · Present')).toHaveAttribute('aria-pressed', 'true');

  // The Late is not sent yet when the announcement makes the page read again. The reading brings
  // the colleague's mark for learner 3 and knows nothing of learner 2, so the page has to lay its
  // unsent mark over what it has read.
  await markOf(2, 'L · Late').click();
  marks[`${today} 1`] = { ...marks[`${today} 1`], 3: 'absent' };
  announce('nimbra:attendance:changed');
  await expect.element(markOf(3, 'A · Absent')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(markOf(2, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 1: 'present', 2: 'late', 3: 'absent' });
});

// The pattern is held on its way while learner 1 is marked absent and the page moves to Science.
// The absence must hold for English alone; in Science the pattern's Present applies to learner 1
// as well.
test('a mark made while a day pattern is on its way comes after it, also when one has moved on', async () => {
  let arrive = () => {};
  interrupt = ({ url }) =>
    url === '/tavrel/attendance/day-pattern'
      ? new Promise((resolve) => {
          arrive = () => resolve(undefined);
        })
      : undefined;
  await openPage();
  await page.getByText('Selected · Whole day').click();
  await page.getByRole('group', { name: 'Whole roster' }).getByRole('button', { name: 'Whole day' }).click();
  await expect.poll(writes).toHaveLength(1);
  await markOf(1, 'A · Absent').click();
  await period.selectOptions('8:15 AM–9:00 AM · Science');
  arrive();
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
  await expect.element(markOf(1, 'P · Present')).toHaveAttribute('aria-pressed', 'true');
  const all = { 1: 'present', 2: 'present', 3: 'present' };
  await expect.poll(() => marks).toEqual({ [`${today} 1`]: { ...all, 1: 'absent' }, [`${today} 2`]: all });
  const [pattern, mark] = writes();
  // takeMark goes by these times, so the mark has to carry the later one. If both were equal, the
  // outcome would depend on which arrived last.
  expect(pattern.recorded_at < mark.records[0].recorded_at).toBe(true);
});

// The press comes from inside the answer to the range request, that is, after “Whole day” was
// pressed and before the pattern is sent. Since the pattern then has to wait without a connection,
// the page must show the absence on top of a pattern that is still queued, and the school must end
// up with the same once both are delivered.
test('a mark made while a day pattern is being prepared outlasts it, also when the pattern has to wait', async () => {
  interrupt = ({ url }) => {
    // The page is asking what the pattern would replace.
    if (url === '/tavrel/attendance/range') (markOf(1, 'A · Absent').element() as HTMLElement).click();
    return url === '/tavrel/attendance/day-pattern' ? 'unreachable' : undefined;
  };
  await openPage();
  await page.getByText('Selected · Whole day').click();
  const pause = holdTimers();
  await wholeDay().click();
  await expect.element(page.getByText(/is queued for synchronization/)).toBeVisible();
  await expect.element(markOf(2, 'P · Present')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(markOf(1, 'A · Absent')).toHaveAttribute('aria-pressed', 'true');
  pause();
  interrupt = () => undefined;
  await replayOfflineQueue(actorId);
  const all = { 1: 'present', 2: 'present', 3: 'present' };
  await expect.poll(() => marks).toEqual({ [`${today} 1`]: { ...all, 1: 'absent' }, [`${today} 2`]: all });
});

// While the pattern waits, the page shows Present for learner 2 on its own account. Whether the
// pattern is then taken or refused, that assumption has to give way to a new reading, in which the
// learner is late.
test.each<[what: string, interrupt: typeof interrupt]>([
  ['has come in', () => undefined],
  [
    'is refused',
    ({ url }) =>
      url === '/tavrel/attendance/day-pattern' ? { status: 422, data: { message: 'Suspended' } } : undefined,
  ],
])('once a day pattern that waited %s, the page shows what the school has', async (_, answer) => {
  interrupt = ({ url }) => (url === '/tavrel/attendance/day-pattern' ? 'unreachable' : undefined);
  await openPage();
  await page.getByText('Selected · Whole day').click();
  await wholeDay().click();
  await expect.element(page.getByText(/is queued for synchronization/)).toBeVisible();
  await expect.element(markOf(2, 'P · Present')).toHaveAttribute('aria-pressed', 'true');
  // This is 09:00 in Manila, later than the 08:20 of the test's clock, so the colleague's mark
  // outlasts the pattern also when the pattern comes in after it.
  const made = '2026-10-06T01:00:00.000Z';
  takeMark({ date: today, period: 1, learner: 2, status: 'late', made });
  interrupt = answer;
  await replayOfflineQueue(actorId);
  await expect.element(markOf(2, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
});

// With current at 1, a request that names no period would be answered with Science. Learner 2
// appears as late under English, so the reading after the announcement must have named that
// period; Refresh has to stop asking for it.
test('stays with the period that is being marked when the next one begins, until it is asked for', async () => {
  await openPage();
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  current = 1;
  marks[`${today} 1`] = { 2: 'late' };
  announce('nimbra:attendance:changed');
  await expect.element(markOf(2, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
});

/**
 * Sets the clock to a time in Manila on the day of the tests. afterEach puts it back, so the
 * callers can ignore what this returns.
 */
const at = (time: string) => setClock(() => new Date(`${today}T${time}:00+08:00`));
/**
 * Only sends the event, without hiding the document. dispatchEvent returns true for an event that
 * can't be cancelled, so a poll can write takeOut() && and go on to its question.
 */
const takeOut = () => document.dispatchEvent(new Event('visibilitychange'));
const isReading = ({ method, url }: SentRequest) => method === 'get' && url === '/tavrel/attendance/daily';

// At 08:18 the class in Science has begun and English is fully marked, so the page has to move on
// by itself. Readings get no answer from then on, and the press follows in the same task: the
// absence can reach period 2 only if the page has changed the period at once. The Late for
// English, still unsent, must go to period 1 nevertheless.
test('a phone that is taken out in the next class marks that one, before the school can answer', async () => {
  at('07:35');
  await openPage();
  await presentAll.click();
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 1: 'present', 2: 'present', 3: 'present' });
  // One more is still on its way when the phone is put away.
  await markOf(2, 'L · Late').click();
  interrupt = (request) => (isReading(request) ? new Promise(() => {}) : undefined);
  at('08:18');
  takeOut();
  (markOf(1, 'A · Absent').element() as HTMLElement).click();
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
  await expect
    .poll(() => marks)
    .toEqual({
      [`${today} 1`]: { 1: 'present', 2: 'late', 3: 'present' },
      [`${today} 2`]: { 1: 'absent' },
    });
});

// Section 7 has English and section 8 has Science. The two rows give the reasons for leaving
// English: it is fully marked, or it was opened at 07:05, before it could be marked at all, and
// nothing was done there.
test.each([
  ['after a class', '07:35', { 1: 'present', 2: 'present', 3: 'present' }, {}],
  [
    'after a look before school',
    '07:05',
    {},
    { can_edit: false, recording_opens_at: `${today}T07:25:00+08:00` },
  ],
])(
  'a phone that is taken out where its teacher has a class marks that section, %s',
  async (_, time, before, early) => {
    const [first, next] = periods;
    const kept = { schedules: [{ ...next, teacher_id: 4 }] };
    // The page opens with section 7. The kept day of section 8 is what tells it that teacher 4,
    // the viewer, has Science there.
    await saveSnapshot('attendance', actorId, `1:3:default:8:${today}`, kept);
    interrupt = (request) => {
      if (!isReading(request)) return undefined;
      const isFirst = request.params.section_id === 7;
      current = isFirst ? 0 : 1;
      const { data } = answerRoster(request) as { data: { data: object } };
      // Spreading false adds nothing, so the limits of the early case reach section 7 alone.
      const opening = isFirst && early;
      return { data: { data: { ...data.data, ...opening, schedules: [isFirst ? first : next] } } };
    };
    marks[`${today} 1`] = before;
    at(time);
    // Only intervals are replaced, and the test moves them by hand; the answers of the server and
    // other waits still take real time.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    await openInWorkspace(<DailyAttendancePage />, start, { actorId, context: { teacher: { id: 4 } } });
    await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
    at('08:18');
    const says = page.getByText('This is the class that is on now: Section 8.');
    // Repeats the event and the interval until the message appears, because the kept day is read
    // from the device in the background and may not be there at the first look.
    await expect
      .poll(() => {
        takeOut();
        // The page looks at the time while the class before is still there.
        vi.advanceTimersByTime(5_000);
        return says.query();
      })
      .toBeTruthy();
    await markOf(1, 'A · Absent').click();
    await expect
      .poll(writes)
      .toMatchObject([{ section_id: 8, class_schedule_id: 2, records: [{ student_id: 1 }] }]);
  },
);

// The clock is at 08:20, when the viewer's own class in section 8 is on. An open week must not be
// left for it, while the plain roster is. After section 7 has been chosen by hand, the page may
// not jump again, and the mark has to go to that section.
test('who teaches elsewhere keeps the week that is open, and the class of an absent colleague', async () => {
  const kept = { schedules: [{ ...periods[1], teacher_id: 4 }] };
  await saveSnapshot('attendance', actorId, `1:3:default:8:${today}`, kept);
  current = 1;
  const week = { ...start, search: `${start.search}&view=week` };
  const { router } = await openInWorkspace(<DailyAttendancePage />, week, {
    actorId,
    context: { teacher: { id: 4 } },
  });
  await expect.element(page.getByRole('button', { name: 'Oct 5: — —' }).first()).toBeVisible();
  const says = page.getByText('This is the class that is on now: Section 8.');
  // The device reads what it has kept of the day meanwhile.
  for (let looks = 0; looks < 5; looks++) {
    takeOut();
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  expect(says.query()).toBeNull();
  await router.navigate(`/attendance${start.search}`);
  await expect.poll(() => takeOut() && says.query()).toBeTruthy();
  await page.getByLabelText('Subsection').selectOptions('Section 7');
  await expect.element(says).not.toBeInTheDocument();
  await expect.element(markOf(1, 'A · Absent')).toBeVisible();
  takeOut();
  await markOf(1, 'A · Absent').click();
  await expect.poll(writes).toMatchObject([{ section_id: 7, records: [{ student_id: 1 }] }]);
});

// At 08:10 English is fully marked but lasts until 08:15, so the page must stay. At 08:18 it moves
// to Science and has to show the Late that a colleague gave there, not an empty list.
test('the class that has come by itself says so, and shows what is marked there already', async () => {
  marks[`${today} 1`] = { 1: 'present', 2: 'present', 3: 'present' };
  marks[`${today} 2`] = { 3: 'late' };
  at('07:35');
  await openPage();
  at('08:10');
  takeOut();
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  at('08:18');
  takeOut();
  await expect.element(markOf(3, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(page.getByText('This is the class that is on now: Science.')).toBeVisible();
});

// English belongs to teacher 5 and Science to the viewer, teacher 4. Although English was chosen
// by hand, it gives way when the viewer's own period begins at 08:15. The Present that follows
// must land in Science and leave the Absent in English as it was.
test('a class that was looked up gives way once the own next one has begun', async () => {
  marks[`${today} 1`] = { 1: 'present', 2: 'absent', 3: 'present' };
  const schedules = periods.map((entry, index) => ({ ...entry, teacher_id: index === 1 ? 4 : 5 }));
  interrupt = (request) => {
    if (!isReading(request)) return undefined;
    const { data } = answerRoster(request) as { data: { data: object } };
    return { data: { data: { ...data.data, schedules } } };
  };
  at('08:05');
  await openInWorkspace(<DailyAttendancePage />, start, { actorId, context: { teacher: { id: 4 } } });
  await period.selectOptions('7:30 AM–8:15 AM · English');
  await expect.element(markOf(2, 'A · Absent')).toHaveAttribute('aria-pressed', 'true');
  current = 1;
  at('08:18');
  takeOut();
  await expect.element(page.getByText('This is the class that is on now: Science.')).toBeVisible();
  await markOf(2, 'P · Present').click();
  await expect.poll(() => marks[`${today} 2`]).toEqual({ 2: 'present' });
  expect(marks[`${today} 1`]).toMatchObject({ 2: 'absent' });
});

// Both rows lead to a class without marks: Science on the same day, or English on the next. A
// search left standing would hide learners 1 and 3 there and make the class look smaller, so the
// field has to be emptied along with the change.
test.each([
  ['class', `${today}T08:18:00+08:00`],
  ['day', '2026-10-07T07:31:00+08:00'],
])('a name that was looked for hides nobody in the class of the next %s', async (_, next) => {
  marks[`${today} 1`] = { 1: 'present', 2: 'present', 3: 'present' };
  at('07:35');
  await openPage();
  const search = page.getByRole('searchbox', { name: 'Search learner or LRN' });
  await search.fill('L02');
  await expect.element(row(1)).not.toBeInTheDocument();
  setClock(() => new Date(next));
  takeOut();
  await expect.element(page.getByText('3 unmarked')).toBeVisible();
  await expect.element(row(1)).toBeVisible();
  await expect.element(search).toHaveValue('');
});

// With all three present, pressing “Present all” asks whether to remove 3 marks. The dialog must
// close when the class changes, or an answer given to it later would concern a period that is no
// longer on the screen.
test('a question about the class that is over goes with it', async () => {
  marks[`${today} 1`] = { 1: 'present', 2: 'present', 3: 'present' };
  at('07:35');
  await openPage();
  await presentAll.click();
  await expect.element(page.getByRole('button', { name: 'Remove 3 marks' })).toBeVisible();
  at('08:18');
  takeOut();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByText('3 unmarked')).toBeVisible();
});

// Each row gives a reason to stay with English after it has ended; prepare brings it about once
// the page is open. In the first, pressing Present on a learner who has it takes the mark back,
// which leaves one learner unmarked. At 18:00 both periods are over and there is nothing to move
// to.
test.each<[string, time: string, prepare: (opened: Awaited<ReturnType<typeof openPage>>) => unknown]>([
  ['lacks a mark', '08:18', () => markOf(2, 'P · Present').click()],
  [
    'has a refused mark',
    '08:18',
    async () => {
      interrupt = (request) => (isSave(request) ? { status: 422, data: { message: 'Closed.' } } : undefined);
      await markOf(2, 'A · Absent').click();
      await expect.element(page.getByText('Not saved: Closed.')).toBeVisible();
    },
  ],
  [
    'was chosen by hand',
    '08:18',
    async () => {
      await period.selectOptions('8:15 AM–9:00 AM · Science');
      await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
      await period.selectOptions('7:30 AM–8:15 AM · English');
      await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
    },
  ],
  ['was the last one', '18:00', () => {}],
])('a class that is over stays when it %s', async (_, time, prepare) => {
  marks[`${today} 1`] = { 1: 'present', 2: 'present', 3: 'present' };
  at('07:35');
  // The page is opened at 07:35, while English is on, and prepared then. The clock moves
  // afterwards, so the change of time is what the page has to judge.
  await prepare(await openPage());
  at(time);
  takeOut();
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  expect(page.getByText(/^This is the class that is on now/).query()).toBeNull();
});

// The address from the menu names neither a section nor a date. Following it must start afresh and
// let the school choose the period, instead of keeping English because it was open.
test('whoever comes by the menu gets the class that is on now', async () => {
  const { router } = await openPage();
  await expect.element(page.getByRole('heading', { name: 'English' })).toBeVisible();
  current = 1;
  await router.navigate('/attendance');
  await expect.element(page.getByRole('heading', { name: 'Science' })).toBeVisible();
});

// Marking opens at 07:25. The school already allows it at 07:05, yet after one look at the clock
// the buttons are still missing; they appear once the clock has reached the announced time and the
// page looks again.
test('a page that was opened too early can be marked as soon as the class opens', async () => {
  // The page's regular look at the time runs on an interval. Replacing it lets the test pass five
  // seconds at once.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  canEdit = false;
  interrupt = (request) => {
    if (canEdit || !isReading(request)) return undefined;
    const { data } = answerRoster(request) as { data: { data: object } };
    return { data: { data: { ...data.data, recording_opens_at: `${today} 07:25:00` } } };
  };
  at('07:05');
  await openPage();
  await expect.element(page.getByText(/^Attendance for this period opens at 7:25/)).toBeVisible();
  canEdit = true;
  vi.advanceTimersByTime(5_000);
  expect(markOf(1, 'P · Present').query()).toBeNull();
  at('07:25');
  vi.advanceTimersByTime(5_000);
  await expect.element(markOf(1, 'P · Present')).toBeVisible();
});

// All three learners are out of the attendance scope, and just learner 2 has a mark, so the count
// has to be 1: neither 3, which ignores the scope, nor 0, which loses a recorded absence.
test('who has left the class counts among its learners only with a mark', async () => {
  marks[`${today} 1`] = { 2: 'absent' };
  interrupt = (request) => {
    if (!isReading(request)) return undefined;
    const { data } = answerRoster(request) as { data: { data: { students: object[] } } };
    const students = data.data.students.map((learner) => ({ ...learner, in_attendance_scope: false }));
    return { data: { data: { ...data.data, students } } };
  };
  await openPage();
  await expect.element(page.getByRole('button', { name: /^1 Learner/ })).toBeVisible();
});

// An empty class and a search without a match both leave the list empty, but for different
// reasons, and each needs its own text. L09 doesn't exist among three learners.
test.each([
  [0, '', 'No active learners were found in this section.'],
  [3, 'L09', 'No learner matches this search.'],
])('says why the list is empty, with %i learners and “%s” searched for', async (count, name, text) => {
  learners = count;
  await openPage();
  await page.getByRole('searchbox', { name: 'Search learner or LRN' }).fill(name);
  await expect.element(page.getByText(text)).toBeVisible();
});

test('says so when the marks could not be read anew', async () => {
  await openPage();
  interrupt = () => ({ status: 403, data: { message: 'You no longer teach this class.' } });
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByText('You no longer teach this class.')).toBeVisible();
});

// The school answers the calendar's request with 404, hence “Try again”. Refresh must ask for that
// calendar and nothing else: another request for the roster or the options would make the list
// longer than one.
test('reads the calendar of a single learner anew when asked to', async () => {
  const search = '?section_id=7&student=2&view=calendar';
  await openInWorkspace(<DailyAttendancePage />, { ...start, search }, { actorId });
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  const earlier = server.requests.length;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await vi.waitFor(() => expect(server.urls().slice(earlier)).toEqual(['/tavrel/attendance/sf2']));
});

test('a week shows what is corrected while it is open', async () => {
  const search = '?section_id=7&view=week';
  await openInWorkspace(<DailyAttendancePage />, { ...start, search }, { actorId });
  // The label has one sign for each of the two periods: “— —” is a day without marks, and “A —” an
  // absence in English with Science still open.
  const day = (marks: string) => page.getByRole('button', { name: `Oct 5: ${marks}` }).first();
  await expect.element(day('— —')).toBeVisible();
  takeMark({ date: '2026-10-05', period: 1, learner: 1, status: 'absent' });
  // Carries ownSource, unlike the plain announcements in other tests, so the week has to read
  // again for changes from that source as well.
  announce('nimbra:attendance:changed', { source: ownSource });
  await expect.element(day('A —')).toBeVisible();
});

// The roster requires a position, and the first page never gets one because the mocked call
// doesn't answer. Its mark has to be kept when the page closes. The second page receives a
// position at once and must send the older mark with it, without another press.
test('marks of a page that was closed before the device knew its position leave from the next one', async () => {
  const find = vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(() => {});
  interrupt = (request) => {
    if (request.method !== 'get' || request.url !== '/tavrel/attendance/daily') return undefined;
    const { data } = answerRoster(request) as { data: { data: object } };
    return { data: { data: { ...data.data, geofence: { required: true } } } };
  };
  const { screen } = await openPage();
  await markOf(1, 'A · Absent').click();
  await screen.unmount();
  const coords = { latitude: 14.27, longitude: 121.41, accuracy: 12 } as GeolocationCoordinates;
  find.mockImplementation((found) => found({ coords, timestamp: 0 } as GeolocationPosition));
  await openPage();
  await vi.waitFor(() =>
    expect(writes()).toMatchObject([{ location: { latitude: 14.27 }, records: [{ student_id: 1 }] }]),
  );
  find.mockRestore();
});

// The history is answered with a monthly sum that the test raises from 4 to 5. It must be asked
// for once on opening, and again after the announcement, or the learner would see a new mark
// beside an old sum.
test('a learner sees the sums of the month anew together with the own mark', async () => {
  canEdit = false;
  learners = 1;
  const history = '/tavrel/attendance/students/1/history';
  let present = 4;
  interrupt = ({ url }) =>
    url === history
      ? { data: { data: { monthly_summary: [{ month: '2026-10', days: 9, present }] } } }
      : undefined;
  await openInWorkspace(<DailyAttendancePage />, start, { actorId, access: { isStudent: true } });
  await expect.element(page.getByRole('cell', { name: '4', exact: true })).toBeVisible();
  expect(server.urls().filter((url) => url === history)).toHaveLength(1);
  present = 5;
  announce('nimbra:attendance:changed');
  await expect.element(page.getByRole('cell', { name: '5', exact: true })).toBeVisible();
});

// The calls are cleared after the first drawing, which takes one for each of the sixty rows.
// Waiting for “59 unmarked” makes sure that the mark has been drawn; a count above 1 would then
// mean that other rows were drawn with it.
test('draws only the touched row for a mark in a class of sixty', async () => {
  learners = 60;
  await openPage();
  vi.mocked(PalcButtons).mockClear();
  await markOf(5, 'P · Present').click();
  await expect.element(page.getByText('59 unmarked')).toBeVisible();
  expect(PalcButtons).toHaveBeenCalledTimes(1);
});

// Runs at laptop and phone width, where the rows are laid out differently. The locators are set up
// before the page opens, which works because they search anew each time they are used. Printing
// must show the value as text and hide the buttons; without the right to edit, no field or button
// may be in the roster at all.
test.each([1440, 390])('shows plain values to readers and on paper, %i pixels wide', async (width) => {
  await page.viewport(width, 900);
  marks[`${today} 1`] = { 1: 'late' };
  const roster = page.getByRole('region', { name: 'Class roster' });
  const value = roster.getByText('L Late');
  const buttons = roster.getByRole('button', { name: 'L · Late' });
  const { screen } = await openPage();
  await expect.element(value).not.toBeVisible();
  await cdp().send('Emulation.setEmulatedMedia', { media: 'print' });
  try {
    await expect.element(value).toBeVisible();
    expect(buttons.elements()).toEqual([]);
    await expect.element(page.getByPlaceholder('Search learner or LRN')).not.toBeVisible();
  } finally {
    // The print setting belongs to the browser page rather than to the opened component, so it
    // must be reset even after a failed check, or later tests would run in print layout.
    await cdp().send('Emulation.setEmulatedMedia', { media: '' });
  }
  await screen.unmount();

  canEdit = false;
  await openPage();
  await expect.element(value).toBeVisible();
  expect(roster.element().querySelectorAll('input, .palc-buttons')).toHaveLength(0);
});

// While the options are on their way, the field holds nothing but its loading text. Once they are
// there, the page's own three terms appear and the current one, 2, is shown. Offering them earlier
// would allow a choice without knowing which day it leads to.
test('offers no term before its first day is known', async () => {
  let arrive = () => {};
  const arrived = new Promise<undefined>((resolve) => {
    arrive = () => resolve(undefined);
  });
  interrupt = ({ url }) => (url === '/tavrel/attendance/options' ? arrived : undefined);
  await openInWorkspace(<DailyAttendancePage />, start, { actorId });
  const term = page.getByRole('combobox', { name: 'Term' });
  await expect.element(term).toHaveTextContent(/^Loading…$/);
  arrive();
  await expect.element(term).toHaveDisplayValue('Term 2');
});

// Besides the missing tabs and lists, the single request counts: without a section there is no
// roster and no week to ask for.
test('without any section there is nothing to choose from, in no view', async () => {
  interrupt = ({ url }) =>
    url === '/tavrel/attendance/options' ? { data: { data: { ...options, sections: [] } } } : undefined;
  await openInWorkspace(<DailyAttendancePage />, { ...start, search: '?view=week' }, { actorId });
  await expect.element(page.getByText('No records in this view')).toBeVisible();
  expect(page.getByRole('tab').elements()).toEqual([]);
  expect(page.getByRole('combobox').elements()).toEqual([]);
  expect(server.urls()).toEqual(['/tavrel/attendance/options']);
});

// One row has no section to read, the other is refused its roster. In both, the search and “Save
// now” would have no list to work on and must be missing.
test.each<[string, string, Answer, string]>([
  [
    'without a class',
    '/tavrel/attendance/options',
    { data: { data: { ...options, sections: [] } } },
    'No records in this view',
  ],
  [
    'with a class that is refused',
    '/tavrel/attendance/daily',
    { status: 403, data: { message: 'You no longer teach this class.' } },
    'You no longer teach this class.',
  ],
])('%s, nothing stands there that works on a list', async (_, path, answer, text) => {
  interrupt = ({ url }) => (url === path ? answer : undefined);
  await openInWorkspace(<DailyAttendancePage />, start, { actorId });
  await expect.element(page.getByText(text)).toBeVisible();
  expect(page.getByLabelText('Search learner or LRN').query()).toBeNull();
  expect(page.getByRole('button', { name: 'Save now' }).query()).toBeNull();
});

// The first unmarked learner is the third, and the button with the count leads there. The details
// of that row open above the fourth learner and would push it down, so the page has to make up for
// their height. The top of the fourth row may shift by less than two pixels when the details open,
// when they close, and when a mark for the fourth closes them.
test('a phone marks in low rows: time and reason open below, and the next learner stays under the thumb', async () => {
  await page.viewport(390, 844);
  learners = 60;
  marks[`${today} 1`] = { 1: 'present', 2: 'present' };
  await openPage();
  await page.getByRole('button', { name: '58 unmarked' }).click();
  const third = page.getByRole('row', { name: 'L03, Ana' });
  const fourth = page.getByRole('row', { name: 'L04, Ana' });
  await expect.element(third).toBeInViewport();
  const top = () => fourth.element().getBoundingClientRect().top;
  const [before, height] = [top(), third.element().clientHeight];
  expect(height).toBeLessThanOrEqual(56);
  await third.getByRole('button', { name: 'A · Absent' }).click();
  await expect.element(page.getByLabelText('Remarks for L03, Ana')).toBeVisible();
  expect(Math.abs(top() - before)).toBeLessThan(2);
  await third.getByRole('button', { name: 'P · Present' }).click();
  await expect.element(page.getByLabelText('Remarks for L03, Ana')).not.toBeInTheDocument();
  expect(Math.abs(top() - before)).toBeLessThan(2);
  await third.getByRole('button', { name: 'A · Absent' }).click();
  await fourth.getByRole('button', { name: 'P · Present' }).click();
  await expect.element(page.getByLabelText('Remarks for L03, Ana')).not.toBeInTheDocument();
  expect(Math.abs(top() - before)).toBeLessThan(2);
});

// Making up for closed details by scrolling fails at the two ends of the page, where there is no
// room left to scroll. The first row tests the top with L01 open, the second the bottom with L60
// open; in both, the learner after the pressed one has to stay in place.
test('on a phone, no row jumps where the page can’t scroll by the details that a mark would close', async () => {
  await page.viewport(390, 844);
  learners = 60;
  await openPage();
  const rowOf = (name: string) => page.getByRole('row', { name });
  const top = (name: string) => rowOf(name).element().getBoundingClientRect().top;
  for (const [absent, pressed, next, end] of [
    ['L01, Ana', 'L02, Ana', 'L03, Ana', 0],
    ['L60, Ana', 'L57, Ana', 'L58, Ana', document.documentElement.scrollHeight],
  ] as const) {
    await rowOf(absent).getByRole('button', { name: 'A · Absent' }).click();
    await expect.element(page.getByLabelText(`Remarks for ${absent}`)).toBeVisible();
    // Twice the height lies beyond the end, also after the page has grown by the open details, and
    // the browser stops at the last possible position. For the first row this is 0, the top.
    window.scrollTo(0, end * 2);
    const before = top(next);
    await rowOf(pressed).getByRole('button', { name: 'P · Present' }).click();
    expect(Math.abs(top(next) - before)).toBeLessThan(2);
  }
});

test('on a phone, the bar that stays says which period is being marked', async () => {
  await page.viewport(390, 844);
  current = 1;
  await openPage();
  await expect.element(page.getByRole('button', { name: '8:15 AM · 3 unmarked' })).toBeVisible();
});

// The double click and the two keys that follow fall within the time of one press, so Absent
// stays. After waiting for doublePress, the first click takes the mark back and the second is
// ignored, leaving no mark. Presses on two different buttons both count, however quickly they
// follow each other.
test('the second half of a double press takes no mark back; a press after half a second does', async () => {
  await openPage();
  const cell = page.getByRole('gridcell', { name: 'PALC of L01, Ana' });
  await markOf(1, 'A · Absent').dblClick();
  await userEvent.keyboard('{Enter} ');
  await expect.element(cell).toHaveAccessibleName('PALC of L01, Ana: Absent');
  await new Promise((resolve) => setTimeout(resolve, doublePress));
  await markOf(1, 'A · Absent').dblClick();
  await expect.element(cell).toHaveAccessibleName('PALC of L01, Ana: no mark');
  await markOf(1, 'L · Late').click();
  await markOf(1, 'P · Present').click();
  await expect.element(cell).toHaveAccessibleName('PALC of L01, Ana: Present');
});

// After the first tap the row changes its place or opens its details, so the second tap may land
// on something else. The checkbox must stay unchecked and no other learner may get a mark.
test('on a phone, a double tap on a mark reaches neither the details below nor another learner', async () => {
  await page.viewport(390, 844);
  learners = 60;
  await openPage();
  // Lists the cells with a mark in the whole class, so a tap that went to a neighbour would show
  // up as a second entry.
  const given = () =>
    page
      .getByRole('gridcell', { name: /^PALC of/ })
      .elements()
      .map((cell) => cell.getAttribute('aria-label'))
      .filter((name) => !name?.endsWith('no mark'));
  const button = (name: string) => page.getByRole('row', { name: 'L30, Ana' }).getByRole('button', { name });
  await button('L · Late').dblClick();
  await expect.element(page.getByRole('checkbox', { name: 'Select L30, Ana' })).not.toBeChecked();
  expect(given()).toEqual(['PALC of L30, Ana: Late']);
  // The row has moved up. A key says that the next press has followed it.
  await userEvent.keyboard('{Shift}');
  await button('P · Present').dblClick();
  await expect.element(page.getByRole('checkbox', { name: 'Select L30, Ana' })).not.toBeInTheDocument();
  expect(given()).toEqual(['PALC of L30, Ana: Present']);
});

// Marking L31 closes the details of L30, and the correction follows at once. It must not be taken
// for the second half of a double tap: it is meant for another button of the same learner, and the
// school has to receive cutting_class.
test('on a phone, a mark that is corrected at once counts, though the details of the learner before have closed', async () => {
  await page.viewport(390, 844);
  learners = 60;
  await openPage();
  const mark = (name: string, label: string) =>
    page.getByRole('row', { name }).getByRole('button', { name: label });
  await mark('L30, Ana', 'A · Absent').click();
  await expect.element(page.getByLabelText('Remarks for L30, Ana')).toBeVisible();
  for (const label of ['P · Present', 'C · Cutting class']) {
    // The position is read again for the second press, because the first may have moved the row.
    // The events are sent directly so that the two presses follow without the waiting a locator's
    // click may add.
    const button = mark('L31, Ana', label).element();
    const { x, y } = button.getBoundingClientRect();
    const press = { clientX: x + 9, clientY: y + 9, detail: 1, bubbles: true, cancelable: true };
    button.dispatchEvent(new PointerEvent('pointerdown', press));
    button.dispatchEvent(new MouseEvent('click', press));
  }
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 30: 'absent', 31: 'cutting_class' });
});

// Here the browser itself says that it is offline, so “Send again” would be of no use and must be
// missing. When it reports a connection again the button appears, and the list may not move for
// it: the bar needs to have room for the button already.
test('without a connection a phone says in two lines that marks are safe, and offers nothing that can not work', async () => {
  await page.viewport(390, 844);
  const online = vi.spyOn(navigator, 'onLine', 'get');
  await openPage();
  const present = page.getByRole('row', { name: 'L01, Ana' }).getByRole('button', { name: 'P · Present' });
  await expect.element(present).toBeVisible();
  interrupt = () => 'unreachable';
  // The event alone wouldn't change what navigator.onLine says, so both are set.
  online.mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  await present.click();
  const label = page.getByText('Saved on this device');
  await expect.element(label).toBeVisible();
  const again = page.getByRole('button', { name: 'Send again' });
  await expect.element(again).not.toBeInTheDocument();
  const listTop = () =>
    page.getByRole('region', { name: 'Class roster' }).element().getBoundingClientRect().top;
  const before = listTop();
  expect(label.element().closest('.status-bar')?.clientHeight).toBeLessThanOrEqual(56);
  online.mockRestore();
  window.dispatchEvent(new Event('online'));
  await expect.element(again).toBeVisible();
  expect(listTop()).toBe(before);
});

// The school can't be reached, though the browser doesn't report being offline. The message about
// waiting marks must fit in the space the bar already has, as the position of the first row is
// compared exactly.
test('on a laptop, the list stays where it is when marks have to wait', async () => {
  await page.viewport(1366, 650);
  await openPage();
  const top = () => row(1).element().getBoundingClientRect().top;
  const before = top();
  interrupt = () => 'unreachable';
  await markOf(1, 'P · Present').click();
  await expect.element(page.getByText('Saved on this device')).toBeVisible();
  expect(top()).toBe(before);
  await expect.element(page.getByRole('button', { name: 'Send again' })).not.toBeInTheDocument();
});

test('without a connection, who has several functions reads that another one may have the classes', async () => {
  interrupt = () => 'unreachable';
  const workModes = ['librarian', 'class_adviser'].map((key) => ({ key, label: key }));
  await openInWorkspace(<DailyAttendancePage />, start, { actorId, workModes });
  await expect.element(page.getByText('may be on this device in another of your functions')).toBeVisible();
});

// The letters p, l and a mark learners 1 to 3 in turn, and the focus stays on the third because
// there is no fourth. Arrow up and another l take back the Late of learner 2 and stay there. The
// school gets null for that learner, which clears the mark.
test('the keyboard marks a class: a letter gives the mark and goes on, the same letter again takes it back', async () => {
  await openPage();
  const cell = (learner: number) => page.getByRole('gridcell', { name: `PALC of L0${learner}, Ana` });
  // Pressed close to the corner to put the focus on the cell itself, beside its buttons.
  await cell(1).click({ position: { x: 2, y: 2 } });
  await userEvent.keyboard('pla');
  await expect.element(cell(3)).toHaveFocus();
  await expect.element(cell(2)).toHaveAccessibleName('PALC of L02, Ana: Late');
  await userEvent.keyboard('{ArrowUp}l');
  await expect.element(cell(2)).toHaveFocus();
  await page.getByRole('button', { name: 'Save now' }).click();
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 1: 'present', 2: null, 3: 'absent' });
  // A reason may hold any letter.
  await page.getByLabelText('Remarks for L03, Ana').fill('');
  await userEvent.keyboard('Lapse');
  await expect.element(cell(3)).toHaveAccessibleName('PALC of L03, Ana: Absent');
  expect(page.getByLabelText('Remarks for L02, Ana').elements()).toEqual([]);
});

/**
 * The tests above use this too. That works because their bodies run after the whole module has
 * been evaluated.
 */
const presentAll = page.getByRole('button', { name: 'P · Present all' });

// The first two clicks come in one task and must count as one, or the second would already ask or
// take the marks back. A later press asks first: Cancel leaves the three marks, which then reach
// the school, and only the confirmed removal clears them.
test('"Present all" pressed again asks before it takes marks back', async () => {
  await openPage();
  const button = presentAll.element() as HTMLElement;
  button.click();
  button.click();
  await expect.element(page.getByText('All marked')).toBeVisible();
  await presentAll.click();
  await expect.element(page.getByText(/^3 learners of Section 7 · English already have/)).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'Save now' }).click();
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 1: 'present', 2: 'present', 3: 'present' });
  await presentAll.click();
  await page.getByRole('button', { name: 'Remove 3 marks' }).click();
  await expect.element(page.getByText('3 unmarked')).toBeVisible();
});

test('the second half of a double press on "Present all" does nothing', async () => {
  await openPage();
  await expect.element(page.getByText('3 unmarked')).toBeVisible();
  await presentAll.dblClick();
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 1: 'present', 2: 'present', 3: 'present' });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

// The colleague's Late is stored after the page has read the class, so the page still believes
// that learner 2 is unmarked. It must find out and leave the mark, although it was about to give
// Present to all three.
test('"Present all" fills in the rest of a class, and leaves what was marked here or elsewhere', async () => {
  await openPage();
  await expect.element(page.getByText('3 unmarked')).toBeVisible();
  marks[`${today} 1`] = { 2: 'late' };
  // Pressed at once: a page that gets the focus first would read the mark, and ask.
  (presentAll.element() as HTMLElement).click();
  await expect.element(markOf(2, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
  await expect.poll(() => marks[`${today} 1`]).toEqual({ 1: 'present', 2: 'late', 3: 'present' });
  // It can still be read when the marks have been saved.
  await expect.element(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect.element(page.getByText(/1 learner marked elsewhere meanwhile/)).toBeVisible();

  // Takes back the Present of learner 3. There is now one unmarked learner beside a Late, so the
  // page asks, and the chosen answer fills the gap without touching learner 2.
  await markOf(3, 'P · Present').click();
  await presentAll.click();
  await page.getByRole('button', { name: 'Mark only the other 1' }).click();
  await expect.element(page.getByText('All marked')).toBeVisible();
  await expect.element(markOf(2, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
});

// The reading before the marks never ends, so the page has to go on without it after a while. It
// leaves the decision to the school: each record says since when the page has known the learner as
// unmarked, and that is the time of the last reading that succeeded.
test('"Present all" neither waits for a silent school nor covers what is marked there', async () => {
  await openPage();
  interrupt = ({ method, url }) =>
    method === 'get' && url === '/tavrel/attendance/daily' ? new Promise(() => {}) : undefined;
  await presentAll.click();
  await expect.element(page.getByText(/could not be read first; they stay/)).toBeVisible();
  await expect.poll(writes).toHaveLength(1);
  const sent = writes()[0].records.map((record: MarkRecord) => record.unless_marked_since);
  expect(sent).toEqual(Array(3).fill('2026-10-06T00:20:00.000Z'));
});

// The message stands above the list and would push the learners down when it comes, and pull them
// up when it goes. L09 has to stay within two pixels in the first case, also at phone width.
test.each([390, 1366])(
  'a text that needs lines of its own moves no learner, %i pixels wide',
  async (width) => {
    await page.viewport(width, 650);
    learners = 60;
    await openPage();
    const top = () => page.getByRole('row', { name: 'L09, Ana' }).element().getBoundingClientRect().top;
    const said = page.getByText(/could not be read first; they stay/);
    interrupt = ({ method }) => (method === 'get' ? new Promise(() => {}) : undefined);
    await presentAll.click();
    // Measured after the press on the button, since clicking through a locator may scroll the
    // page.
    const before = top();
    await expect.element(said).toBeVisible();
    expect(Math.abs(top() - before)).toBeLessThan(2);
    const mark = page.getByRole('row', { name: 'L09, Ana' }).getByRole('button', { name: 'A · Absent' });
    const scrolled = window.scrollY;
    // Clicked as an element, which doesn't scroll. The position noted before shows that the page
    // was scrolled by more than 20 pixels when the text went.
    (mark.element() as HTMLElement).click();
    await expect.element(said).not.toBeInTheDocument();
    expect(scrolled).toBeGreaterThan(20);
    await expect.poll(() => marks[`${today} 1`]?.[9]).toBe('absent');
  },
);

// At the very top, the page can't scroll back to make up for a line that disappears, so the status
// bar has to hold its height for the time being. The whole class is present in English, so that
// the page moves to Science at 08:18 and shows the message.
test.each([390, 1366])(
  'a text that goes at the top of the page moves no learner, %i pixels wide',
  async (width) => {
    await page.viewport(width, 650);
    learners = 60;
    marks[`${today} 1`] = Object.fromEntries(
      Array.from({ length: 60 }, (_, index) => [index + 1, 'present']),
    );
    at('07:35');
    await openPage();
    at('08:18');
    takeOut();
    const said = page.getByText('This is the class that is on now: Science.');
    await expect.element(said).toBeVisible();
    window.scrollTo(0, 0);
    const top = () => page.getByRole('row', { name: 'L09, Ana' }).element().getBoundingClientRect().top;
    const before = top();
    const first = page.getByRole('row', { name: 'L01, Ana' }).getByRole('button', { name: 'P · Present' });
    (first.element() as HTMLElement).click();
    await expect.element(said).not.toBeInTheDocument();
    expect(Math.abs(top() - before)).toBeLessThan(2);
    const bar = document.querySelector<HTMLElement>('.status-bar');
    // Further down the page has the room.
    window.scrollTo(0, 300);
    const below = top();
    await expect.poll(() => marks[`${today} 2`]).toEqual({ 1: 'present' });
    // The height that was held is given up once there is room to scroll, and L09 must not move at
    // that moment either.
    await expect.poll(() => bar?.style.minHeight).toBe('');
    expect(Math.abs(top() - below)).toBeLessThan(2);
  },
);

// The reading brings two marks: the one for learner 3 is new to the page and must appear, while
// the Present for learner 1 must not cover the Absent that was just made here and may still be
// unsent.
test('an open roster shows what was marked elsewhere when its window gets the focus', async () => {
  await openPage();
  await markOf(1, 'A · Absent').click();
  marks[`${today} 1`] = { 1: 'present', 3: 'late' };
  window.dispatchEvent(new Event('focus'));
  await expect.element(markOf(3, 'L · Late')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(markOf(1, 'A · Absent')).toHaveAttribute('aria-pressed', 'true');
});

/**
 * Stands before the table below, which reads it while the module is being evaluated. The tests
 * further up reach it only when they run.
 */
const wholeDay = () =>
  page.getByRole('group', { name: 'Whole roster' }).getByRole('button', { name: 'Whole day' });

// The press comes at 07:31 of the next day on a page that still shows the day before. It must not
// be taken for either day, since the teacher hasn't seen the new list yet. The store is compared
// as a whole: it holds just the mark made after the change of day.
test.each([
  ['a mark', () => markOf(1, 'P · Present')],
  ['"Present all"', () => presentAll],
  ['a day pattern', wholeDay],
])(
  "a page that was open over night opens today's class instead of taking %s for yesterday's",
  async (_name, button) => {
    await openPage();
    await page.getByText('Selected · Whole day').click();
    setClock(() => new Date('2026-10-07T07:31:00+08:00'));
    await button().click();
    await expect.element(page.getByText(/A new day has begun/)).toBeVisible();
    expect(page.getByRole('button', { name: 'Send again' }).query()).toBeNull();
    await expect.element(page.getByLabelText('Date')).toHaveValue('2026-10-07');
    await markOf(2, 'P · Present').click();
    await expect.poll(() => marks).toEqual({ '2026-10-07 1': { 2: 'present' } });
  },
);

// A past day that can still be marked is easily taken for today, hence the line. The second half
// opens the same day without the right to edit, where no wrong mark is possible and the line has
// to be missing.
test('a link to a past day that can be marked says so, and leads on to today', async () => {
  await openPage({ ...start, search: '?section_id=7&date=2026-10-05&term=2' });
  const line = page.getByText('This is Monday, October 5, 2026, not today.');
  await expect.element(line).toBeVisible();
  await page.getByRole('button', { name: 'Show today' }).click();
  await expect.element(page.getByLabelText('Date')).toHaveValue(today);
  await expect.element(line).not.toBeInTheDocument();
  canEdit = false;
  await page.getByLabelText('Date').fill('2026-10-05');
  // Waits until the roster of that day has been asked for. Otherwise the last check could pass
  // while today's page is still there.
  await expect.poll(() => server.requests.at(-1)?.params.date).toBe('2026-10-05');
  await expect.element(page.getByRole('region', { name: 'Class roster' })).toBeVisible();
  await expect.element(line).not.toBeInTheDocument();
});

// October 6, 2026 lies outside the school year of this class, so the line still says that the day
// is past, but there is no today to lead to.
test('a class of an earlier year leads to no day after it', async () => {
  const school_year = { id: 1, label: '2025-2026', is_current: false };
  const viewer = { actorId, access: { isStaff: true }, context: { school_year } };
  await openInWorkspace(
    <DailyAttendancePage />,
    { ...start, search: '?section_id=7&date=2025-10-06' },
    viewer,
  );
  await expect.element(page.getByText('This is Monday, October 6, 2025, not today.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Show today' })).not.toBeInTheDocument();
});

test('a link to the class of this day, left open over night, takes no mark for yesterday either', async () => {
  await openPage({ ...start, search: `?section_id=7&date=${today}&term=2` });
  setClock(() => new Date('2026-10-07T07:31:00+08:00'));
  await markOf(1, 'P · Present').click();
  await expect.element(page.getByText(/A new day has begun/)).toBeVisible();
});

// Section 99 is not among the offered 7 and 8. The hint must go with the first choice and stay
// away when section 7 is chosen afterwards, so it can't depend on the section shown at the moment.
test("a link to somebody else's class says so until another one is chosen", async () => {
  await openPage({ ...start, search: '?section_id=99' });
  const line = page.getByText(/^The link leads to a class that isn’t among yours/);
  await expect.element(line).toBeVisible();
  await page.getByLabelText('Subsection').selectOptions('Section 8');
  await expect.element(line).not.toBeInTheDocument();
  await page.getByLabelText('Subsection').selectOptions('Section 7');
  await expect.element(page.getByLabelText('Subsection')).toHaveValue('7');
  await expect.element(line).not.toBeInTheDocument();
});

// The clock is a day behind and set with false, which makes the page call it wrong and offer no
// marks. The address names no date, so after the clock has been set right the page must move to
// October 6 by itself, and the absence has to be stored under that day.
test('a phone that has lost its clock marks nobody, and the class of the day once that is set right', async () => {
  setClock(() => new Date('2026-10-05T08:20:00+08:00'), false);
  await openPage({ ...start, search: '?section_id=7' });
  await expect.element(page.getByText(/^This phone’s clock is wrong/)).toBeVisible();
  expect(markOf(1, 'A · Absent').query()).toBeNull();

  setClock(() => new Date('2026-10-06T07:31:00+08:00'));
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(page.getByLabelText('Date')).toHaveValue(today);
  await markOf(1, 'A · Absent').click();
  await expect.poll(() => marks).toEqual({ [`${today} 1`]: { 1: 'absent' } });
});

// An empty latitude must stop the save before anything is sent. Changing 14.27 to 14.3 moves the
// school, so the page asks first; Cancel must leave the form counted as unfinished, and only Move
// sends it.
test('saves a boundary only with both coordinates', async () => {
  const path = '/tavrel/attendance/geofence';
  interrupt = ({ url }) =>
    url === path ? { data: { data: { latitude: 14.27, longitude: 121.41 } } } : undefined;
  await openPage();
  const stopWatching = watchForms();
  await page.getByRole('button', { name: 'School radius' }).click();
  await page.getByLabelText('School latitude').fill('');
  await page.getByRole('button', { name: 'Save geofence' }).click();
  expect(writes()).toEqual([]);
  await page.getByLabelText('School latitude').fill('14.3');
  await userEvent.keyboard('{Enter}');
  const question = page.getByRole('dialog', { name: 'Confirm action' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  // It wasn't sent: no update may restart the page over it.
  await expect.poll(hasTypedForm).toBe(true);
  stopWatching();
  await page.getByRole('button', { name: 'Save geofence' }).click();
  await question.getByRole('button', { name: 'Move' }).click();
  await expect.element(page.getByText('School attendance geofence saved.')).toBeVisible();
  // The answer holds nothing but the two coordinates, so the radius, the accuracy and the
  // switched-off state come from the form itself.
  expect(writes()).toEqual([
    {
      url: path,
      enabled: false,
      latitude: 14.3,
      longitude: 121.41,
      radius_meters: 300,
      max_accuracy_meters: 100,
    },
  ]);
});

// Takes two records of one day through the ways of correcting them: saving one while the other is
// still being edited, leaving and coming back, clearing, and saving both in quick succession. The
// answer for the history stays “absent” throughout, so what is shown after a save can be told
// apart from what was pressed.
test('corrects a mark of another day in the history, and clears one only when told to', async () => {
  const history = '/tavrel/attendance/students/1/history';
  const record = {
    ...periods[0],
    id: 31,
    schedule_id: 1,
    date: '2026-10-05',
    // The learner has moved to section 7 since.
    section_id: 8,
    status: 'absent',
    remarks: null,
    can_edit: true,
  };
  const other = { ...record, ...periods[1], id: 32, schedule_id: 2 };
  interrupt = ({ url, params }) => {
    const records = params.month === '2026-10' ? [record, other] : [];
    return url === history ? { data: { data: { section: { id: 7 }, records } } } : undefined;
  };
  const { screen } = await openPage();
  const openMonth = async () => {
    await row(1).getByTitle('Open attendance history').click();
    await page.getByRole('tab', { name: 'Monthly', exact: true }).click();
  };
  await openMonth();
  await page.getByRole('button', { name: 'Late for English on Oct 5, 2026' }).click();
  const reason = page.getByLabelText('Remarks for Science on Oct 5, 2026');
  await userEvent.type(reason, 'Illness');
  const earlier = server.requests.length;
  await page.getByRole('button', { name: 'Save', exact: true }).first().click();
  // Exactly these two requests in this order: the correction first, then the history read anew.
  // The roster behind the dialog is not asked for.
  await vi.waitFor(() => expect(server.urls().slice(earlier)).toEqual(['/tavrel/attendance/daily', history]));
  // The section is the record's own 8, not the 7 that is open, because the mark belongs to the
  // class in which it was made. The time is also not the 08:20 of the clock, as the day is a past
  // one.
  expect(writes()[0]).toMatchObject({
    section_id: 8,
    date: '2026-10-05',
    attendance_schedule_id: 1,
    records: [{ student_id: 1, status: 'late', time_in: '07:41' }],
  });
  await expect
    .element(page.getByRole('button', { name: 'Absent for English on Oct 5, 2026' }))
    .toHaveAttribute('aria-pressed', 'true');
  // The reading replaced the record of English, but the unsaved reason for Science must stay. It
  // is still there after the page has been closed and opened again, although closing the dialog
  // had been cancelled.
  await expect.element(reason).toHaveValue('Illness');
  await page.getByLabelText('Month', { exact: true }).selectOptions('September 2026');
  await expect.element(reason).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Close dialog' }).click();
  await expect.element(page.getByText('1 correction in this history is not saved yet.')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await screen.unmount();
  await openPage();
  await openMonth();
  await expect.element(reason).toHaveValue('Illness');

  await page.getByRole('button', { name: 'Clear', exact: true }).first().click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(server.requests.filter(({ method }) => method === 'delete')).toEqual([]);
  await page.getByRole('button', { name: 'Clear', exact: true }).first().click();
  await page.getByRole('button', { name: 'Clear record' }).click();
  await vi.waitFor(() => expect(server.urls()).toContain('/tavrel/attendance/records/31'));
  const cleared = server.requests.find(({ method }) => method === 'delete');
  // The delete carries the status that the viewer saw, in the form that formerValues gives it, so
  // the test builds the expected header with the same function.
  const seen = formerValues({ status: record.status })[formerValuesHeader];
  expect(cleared?.headers.get(formerValuesHeader)).toBe(seen);

  // Who saves the next record before the first has arrived saves both.
  const answer = interrupt;
  // Holds each save back for 300 milliseconds, long enough for the second record to be saved while
  // the first is still on its way.
  interrupt = async (request) => {
    if (isSave(request)) await new Promise((resolve) => setTimeout(resolve, 300));
    return answer(request);
  };
  await page.getByRole('button', { name: 'Cutting class for English on Oct 5, 2026' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).first().click();
  await page.getByRole('button', { name: 'Save', exact: true }).last().click();
  await vi.waitFor(() => expect(writes().map((save) => save.attendance_schedule_id)).toEqual([1, 1, 2]));
  // The absence was recorded by a colleague, and only the reason is new.
  const reasonAlone = { student_id: 1, status: 'absent', remarks: 'Illness', amends: true };
  // toEqual allows no further field, so an arrival time or a condition sent along with the reason
  // would fail here.
  expect(writes()[2]?.records).toEqual([{ ...reasonAlone, recorded_at: expect.any(String) }]);
});

// The dialog shows one record through four stages: a save without a connection, a reading that
// still has the old status, a delivery after which readings fail, and a return to the first
// status. What was corrected has to stay in view until a reading confirms it.
test('a correction stays in the history until a reading has it, and is not overwritten by what was read before', async () => {
  const history = '/tavrel/attendance/students/1/history';
  const record = { ...periods[0], id: 31, schedule_id: 1, date: '2026-10-05', remarks: null, can_edit: true };
  let status = 'present';
  let down: 'all' | 'writes' | 'readings' | null = null;
  interrupt = (request) => {
    // A save counts as writes and everything else as readings, so one kind can fail while the
    // other gets through. “all” cuts off both.
    if (down === 'all' || down === (isSave(request) ? 'writes' : 'readings')) return 'unreachable';
    if (isSave(request)) status = JSON.parse(request.data ?? '').records[0].status;
    if (request.url !== history) return undefined;
    return { data: { data: { section: { id: 7 }, records: [{ ...record, status }] } } };
  };
  await openPage();
  const openMonth = async () => {
    await row(1).getByTitle('Open attendance history').click();
    await page.getByRole('tab', { name: 'Monthly', exact: true }).click();
  };
  await openMonth();
  const mark = (name: string) => page.getByRole('button', { name: `${name} for English on Oct 5, 2026` });
  const save = page.getByRole('button', { name: 'Save', exact: true });
  const isPressed = (name: string) => expect.element(mark(name)).toHaveAttribute('aria-pressed', 'true');

  await mark('Absent').click();
  down = 'all';
  await save.click();
  await expect.element(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  await isPressed('Absent');

  // It is saved, and leaves by itself: there is nothing to ask.
  await page.getByRole('button', { name: 'Close dialog' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The history can be read again and still says present, because the save is waiting. The waiting
  // Absent has to be shown on top of it.
  down = 'writes';
  await openMonth();
  await isPressed('Absent');

  const readings = () => server.urls().filter((url) => url === history).length;
  const earlier = readings();
  down = 'readings';
  await replayOfflineQueue(actorId);
  expect(status).toBe('absent');
  // The page tries to read after the delivery and gets nothing. It must not fall back to its last
  // reading, which says present.
  await vi.waitFor(() => expect(readings()).toBeGreaterThan(earlier));
  await isPressed('Absent');
  const sent = writes().length;
  await save.click();
  await expect.element(save).toBeEnabled();
  // Saving again without a change sends nothing: the school already has this mark, even though no
  // reading has shown it.
  expect(writes()).toHaveLength(sent);

  // Back to what the page had read at first: the school has something else by now.
  await mark('Present').click();
  down = null;
  await save.click();
  await vi.waitFor(() => expect(status).toBe('present'));
  await isPressed('Present');
});
