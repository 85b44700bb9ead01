/*
 * Tests the report page in a browser against a test server that answers from the variables below.
 * They are filled afresh before each test, so a test changes them first and then calls `open`,
 * which shows the page and waits for learner 31. Every report used here must therefore hold her
 * under the same name. Later failures are staged by replacing school.answer, and what the page
 * sent is read back from the server's requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { readSnapshot } from '@/app/offline/snapshots';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { LearnerPeriod } from '@/attendance/api';
import type { Sf2Report } from '../api';
import { broadcastAttendanceChanged } from '../attendanceChanged';
import { Sf2ReportPage } from './Sf2ReportPage';

let report: Sf2Report;
let period: LearnerPeriod;
let school: ReturnType<typeof startTestServer>;
/**
 * Does nothing until beforeEach puts the real one here, so afterEach can call it in any case.
 */
let restoreClock = () => {};

const options = {
  sections: [{ id: 12, name: 'Sampaguita', grade_level: 7, base_name: 'Sampaguita' }],
  terms: [{ id: 2, start: '2026-09-14', end: '2026-12-18' }],
};

/**
 * Reads `report` and `period` when a request comes in, not when the server starts, so a change to
 * them shows in the next answer.
 */
function answer({ method, url = '' }: SentRequest) {
  if (url.endsWith('/options')) return { data: { data: options } };
  if (url.endsWith('/sf2')) return { data: { data: report } };
  if (url.endsWith('/history')) {
    return { data: { data: { section: { id: 12 }, selected_date_periods: [{ ...period }] } } };
  }
  // Writes get an empty answer, while a read that no branch above knows gets a 404.
  return method === 'get' ? { status: 404 } : {};
}

/**
 * Lists the bodies in the order they were sent; a write without a body counts as null.
 */
const writes = () =>
  school.requests.filter(({ method }) => method !== 'get').map(({ data }) => JSON.parse(data ?? 'null'));

async function open(address = '/attendance/sf2') {
  // Wide enough for the desktop layout: on a phone the page adds the learner list, with name
  // buttons of its own.
  await page.viewport(1366, 768);
  const { screen } = await openInWorkspace(<Sf2ReportPage />, address);
  await expect.element(screen.getByRole('button', { name: 'Reyes, Ana', exact: true })).toBeVisible();
  return screen;
}

beforeEach(() => {
  // The offline test expects this day in its notice.
  restoreClock = setClock(() => new Date('2026-10-06T09:05:00+08:00'));
  setAuthToken('token');
  // The one mark in the day dialog. Its reason is what the last test takes back.
  period = {
    id: 5,
    schedule_id: 1,
    subject_name: 'English',
    term: 2,
    status: 'absent',
    remarks: 'b.1 Illness',
    can_edit: true,
  };
  // Three absences and two lie on either side of the limit for remarks. There is one class day, so
  // the grid has a single day column.
  report = {
    month: '2026-10',
    can_manage_remarks: true,
    section: { id: 12, grade_name: 'Grade 7', section_name: 'Sampaguita' },
    dates: [{ date: '2026-10-05', day: 'Mon', number: 5, is_class_day: true }],
    students: [
      { id: 31, name: 'Reyes, Ana', sex: 'Female', absent: 3, days: { '2026-10-05': 'absent' } },
      { id: 32, name: 'Abad, Leo', sex: 'Male', absent: 2 },
    ],
  };
  school = startTestServer(answer);
});
afterEach(() => restoreClock());

test('the paper says itself which days are not complete', async () => {
  report.students = [{ id: 31, name: 'Reyes, Ana', sex: 'Female', incomplete_days: ['2026-10-05'] }];
  await open();
  // Looks inside the sheet itself, as the same words in a notice around it would not reach the
  // paper.
  const sheet = document.querySelector('.sf2-sheet');
  expect(sheet?.textContent).toContain('Attendance is not complete on October 5.');
});

test("a link to somebody else's class says that another one is shown", async () => {
  // Section 99 isn't among the options, so the page must fall back to 12, the only one there, and
  // say so.
  const screen = await open('/attendance/sf2?section_id=99&month=2026-10');
  await expect.element(screen.getByText(/^The link leads to a class that isn’t among yours/)).toBeVisible();
  await expect.element(screen.getByLabelText('Subsection')).toHaveValue('12');
});

test('a lost connection opens the copy and says so; a refusal is shown as one', async () => {
  const screen = await open();
  // The key names the section and month of the copy, so it has to follow any change in how the
  // page builds its keys.
  const copy = () => readSnapshot('sf2', 1, '1:3:default:12:2026-10:month:0');
  // The copy must be stored before the server starts to fail, or there would be nothing to fall
  // back on.
  await vi.waitFor(async () => expect(await copy()).not.toBeNull());
  // Only the report fails; the options still answer as before. The broadcast then makes the open
  // page read again.
  school.answer = (request) => (request.url?.endsWith('/sf2') ? { status: 503 } : answer(request));
  broadcastAttendanceChanged();
  await expect.element(screen.getByText(/^Working offline · saved Oct 6, 2026/)).toBeVisible();
  // A 403 is an answer, not a lost connection. The stored copy must not stand in for it, so the
  // learner has to vanish from the page.
  school.answer = () => ({ status: 403, data: { message: 'This section is no longer yours.' } });
  broadcastAttendanceChanged();
  await expect.element(screen.getByText('This section is no longer yours.')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Reyes, Ana' })).not.toBeInTheDocument();
});

test('the adviser signs with the whole given name', async () => {
  // The given name has two words, and both must stay; the middle name alone is cut to its initial.
  report.section = {
    id: 12,
    adviser_name: 'Maria Lourdes Reyes',
    adviser_firstname: 'Maria Lourdes',
    adviser_middlename: 'Salonga',
    adviser_lastname: 'Reyes',
  };
  const screen = await open();
  await expect.element(screen.getByText('MARIA LOURDES S. REYES')).toBeInTheDocument();
});

test('from three absences on, the remark can be replaced; another reason must be named', async () => {
  const screen = await open();
  await expect
    .element(screen.getByRole('button', { name: 'Edit SF2 remarks for Abad, Leo' }))
    .not.toBeInTheDocument();
  // Clicks the DOM element directly, which skips the checks a locator's own click makes first.
  (screen.getByRole('button', { name: 'Edit SF2 remarks for Reyes, Ana' }).element() as HTMLElement).click();
  await screen.getByLabelText('Official remark').selectOptions('f. Others (Specify)');
  const save = screen.getByRole('button', { name: 'Save remark' });
  await screen.getByLabelText('Specify reason').fill('   ');
  await expect.element(save).toBeDisabled();
  await screen.getByLabelText('Specify reason').fill(' Athletic meet ');
  const button = save.element() as HTMLElement;
  // Both presses come with no wait between them, yet the check below accepts exactly one write. It
  // also proves that the spaces around the note are gone.
  for (const press of [button, button]) press.click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(writes()).toEqual([
    { section_id: 12, student_id: 31, month: '2026-10', reason_code: 'f', reason_note: 'Athletic meet' },
  ]);
});

test('an official remark can be taken back after the absences were corrected', async () => {
  // With no absences left, the count can't be what keeps the edit button there; the remark already
  // set must do it.
  report.students = [
    {
      id: 31,
      name: 'Reyes, Ana',
      absent: 0,
      remarks: 'b.1 Illness',
      remark_override: { reason_code: 'b.1' },
    },
  ];
  const screen = await open();
  (screen.getByRole('button', { name: 'Edit SF2 remarks for Reyes, Ana' }).element() as HTMLElement).click();
  await screen.getByLabelText('Official remark').selectOptions('Automatic attendance summary');
  await screen.getByRole('button', { name: 'Save remark' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // toMatchObject also compares the length of arrays, so a second write would fail here.
  expect(writes()).toMatchObject([{ student_id: 31, reason_code: null }]);
});

test('a reason taken back is saved, and the report is read again', async () => {
  const screen = await open();
  await screen.getByRole('button', { name: 'Open Reyes, Ana attendance for Oct 5, 2026' }).click();
  const reason = screen.getByLabelText('Official SF2 reason for English');
  await expect.element(reason).toHaveValue('b.1 Illness');
  const reports = () => school.urls().filter((url) => url.endsWith('/sf2')).length;
  // Counted just before the change, so that exactly one more read is expected after the save,
  // neither none nor two.
  const before = reports();
  await reason.selectOptions('Select official absence reason');
  await expect.element(screen.getByText('Saved', { exact: true })).toBeVisible();
  // Taking the reason back sends null and leaves the learner absent.
  expect(writes()[0]).toMatchObject({
    attendance_schedule_id: 1,
    records: [{ student_id: 31, status: 'absent', remarks: null }],
  });
  expect(reports()).toBe(before + 1);
});
