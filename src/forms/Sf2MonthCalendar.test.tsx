/*
 * Renders the month calendar in a browser and checks which days open, how months are turned, what
 * the picture leaves out and what the summary says; the last test runs the learner's own view
 * against a test server. The tests share one report with two learners, three class days and a
 * holiday, and vary it by spreading it into a new object. The clock is fixed within that month, so
 * that one class day is still to come.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { photograph } from '@/app/export/photograph';
import { startTestServer } from '@/app/http/testServer';
import type { Sf2Date, Sf2Report } from './api';
import { broadcastAttendanceChanged } from './attendanceChanged';
import { MyMonthAttendance } from './MyMonthAttendance';
import { Sf2MonthCalendar } from './Sf2MonthCalendar';

// Vitest lifts this call above the imports, so the export code gets the mock too. It takes no
// picture but records the element and the options it was called with.
vi.mock('@/app/export/photograph', () => ({
  photograph: vi.fn().mockRejectedValue(new Error('No picture')),
}));

let restoreClock = () => {};
// The 10th lies between the class days of the 9th and the 11th. setClock returns the function that
// puts the former clock back, which runs after each test.
beforeEach(() => {
  restoreClock = setClock(() => new Date('2026-06-10T08:00:00+08:00'));
});
afterEach(() => restoreClock());

/**
 * Pads the number, so 8 becomes 2026-06-08, the form of the keys in a learner's days. What is
 * passed in rest comes last and wins, as is_class_day does for the 12th.
 */
const classDay = (number: number, rest: Partial<Sf2Date> = {}): Sf2Date => ({
  date: `2026-06-${String(number).padStart(2, '0')}`,
  day: '',
  number,
  is_class_day: true,
  ...rest,
});

/**
 * Ana comes first and is therefore the one shown when no studentId is given; Ben has the only
 * mark.
 */
const report: Sf2Report = {
  month: '2026-06',
  can_edit: true,
  reporting_window: { min_month: '2026-06', max_month: '2027-04' },
  dates: [
    classDay(8),
    classDay(9, { class_session: 'morning' }),
    classDay(11),
    classDay(12, { is_class_day: false, event_title: 'Independence Day' }),
  ],
  students: [
    { id: 30, name: 'Reyes, Ana', days: {} },
    { id: 31, name: 'Cruz, Ben', days: { '2026-06-08': 'late' }, attendance_rate: 97.5 },
  ],
};

// The id is given as the text "31" while the report holds the number 31; both must find Ben.
test('shows the learner asked for, and opens only class days that have come', async () => {
  const onSelectDay = vi.fn();
  const onMonth = vi.fn();
  const screen = await render(
    <Sf2MonthCalendar
      data={report}
      month="2026-06"
      studentId="31"
      onMonth={onMonth}
      onSelectDay={onSelectDay}
    />,
  );
  await expect.element(screen.getByRole('heading', { name: 'Cruz, Ben' })).toBeVisible();
  // Of the four dates the 11th is still to come and the 12th is no class day, which leaves two
  // buttons. Ben has no entry for the 9th, and the calendar reads that as present.
  const editable = [...screen.container.querySelectorAll<HTMLElement>('button.calendar-day')];
  expect(editable.map(({ title }) => title)).toEqual([
    'Monday, June 8, 2026 — Late',
    'Tuesday, June 9, 2026 — Present · AM classes only',
  ]);
  editable[0]?.click();
  expect(onSelectDay).toHaveBeenCalledExactlyOnceWith('2026-06-08');
  await expect.element(screen.getByTitle('Independence Day')).toBeInTheDocument();
  // 2026-06 is the min_month of the window, so there is no way back, while 2026-07 lies before its
  // end in 2027-04.
  await expect.element(screen.getByRole('button', { name: 'Previous month' })).toBeDisabled();
  await screen.getByRole('button', { name: 'Next month' }).click();
  expect(onMonth).toHaveBeenCalledExactlyOnceWith('2026-07');
});

test('from a month before the enrolment there is a way back', async () => {
  const onMonth = vi.fn();
  // Without learners the empty state replaces the calendar, and it must still offer the
  // navigation.
  const empty = { ...report, students: [] };
  const screen = await render(<Sf2MonthCalendar data={empty} month="2026-06" onMonth={onMonth} />);
  await screen.getByRole('button', { name: 'Next month' }).click();
  expect(onMonth).toHaveBeenCalledExactlyOnceWith('2026-07');
});

test('the picture of the month shows none of its buttons', async () => {
  const screen = await render(
    <Sf2MonthCalendar data={report} month="2026-06" onMonth={vi.fn()} onRefresh={vi.fn()} />,
  );
  await screen.getByRole('button', { name: 'Download A2 JPEG' }).click();
  // The alert carries the mock's message, so by now photograph has been called and its arguments
  // can be read.
  await expect.element(screen.getByRole('alert')).toHaveTextContent('No picture');
  // The options hold a function that prepares a copy of the sheet for the picture. Running it on a
  // clone shows what would be left: the learner's name, but no button.
  const [sheet, options] = vi.mocked(photograph).mock.lastCall ?? [];
  const copy = (sheet as HTMLElement).cloneNode(true) as HTMLElement;
  options?.prepare?.(copy);
  expect(copy.textContent).toContain('Reyes, Ana');
  expect(copy.querySelector('button')).toBeNull();
});

// A rate of 0 counts as 0% only when days were recorded; with none there is nothing to measure,
// hence the dash.
test.each([
  [0, '—'],
  [2, '0%'],
])('after %i recorded days without presence the attendance rate is %s', async (days_recorded, rate) => {
  const students = [{ id: 30, name: 'Reyes, Ana', days_recorded, attendance_rate: 0 }];
  const screen = await render(<Sf2MonthCalendar data={{ ...report, students }} month="2026-06" />);
  // Exact, so that a dash or a 0% within a longer text does not pass for the rate.
  await expect.element(screen.getByText(rate, { exact: true })).toBeVisible();
});

// One row for the singular and one for the plural of the sentence.
test.each([
  [['2026-06-08'], '1 day incomplete: periods without a mark don’t count as missed.'],
  [['2026-06-08', '2026-06-09'], '2 days incomplete: periods without a mark don’t count as missed.'],
])('the summary says what %j without all marks mean for it', async (incomplete_days, text) => {
  const students = [{ id: 30, name: 'Reyes, Ana', incomplete_days }];
  const screen = await render(<Sf2MonthCalendar data={{ ...report, students }} month="2026-06" />);
  await expect.element(screen.getByText(text)).toBeVisible();
});

test('a learner sees this month, read again when marks change, and no report outside the school year', async () => {
  // The server's answer reads both variables at each request, so assigning them later changes what
  // the next load receives.
  let students = report.students;
  let reporting_window = { min_month: '2026-06', max_month: '2027-04' };
  const school = startTestServer(({ url }) => ({
    data: {
      data: url?.endsWith('/options')
        ? { sections: [], terms: [], self_section_id: 9, reporting_window }
        : { ...report, students },
    },
  }));
  const screen = await render(<MyMonthAttendance schoolId={1} schoolYearId={2} />);
  await expect.element(screen.getByRole('heading', { name: 'Reyes, Ana' })).toBeVisible();
  // The last request is the one for the report: section 9 comes from the options answered just
  // before, and the scope travels along as parameters.
  expect(school.requests.at(-1)?.params).toEqual({
    school_id: 1,
    school_year_id: 2,
    section_id: 9,
    month: '2026-06',
    cumulative: 0,
  });
  // Without Ana, Ben is the first learner, so his heading proves that the report was read again.
  students = students.slice(1);
  broadcastAttendanceChanged();
  await expect.element(screen.getByRole('heading', { name: 'Cruz, Ben' })).toBeVisible();
  const sent = school.requests.length;
  // This window ends before 2026-06, so the load stops after the options: one request more, not
  // two.
  reporting_window = { min_month: '2025-06', max_month: '2026-04' };
  await screen.rerender(<MyMonthAttendance schoolId={1} schoolYearId={1} />);
  await expect
    .element(screen.getByText('The current month is outside the selected school year.'))
    .toBeVisible();
  expect(school.requests).toHaveLength(sent + 1);
});
