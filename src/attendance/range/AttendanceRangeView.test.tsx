/*
 * Renders the range view in a real browser against one small fixture and checks what a section and
 * a family can see and open. The clock is fixed on Wednesday, October 7, so the fixture's four
 * dates cover a past day, a closed day, today and a future day. Two spies shared by the tests
 * record which date or learner was opened, and are cleared before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { startTestServer } from '@/app/http/testServer';
import type { AttendanceRange, RangeLearner } from '../api';
import { AttendanceRangeView } from './AttendanceRangeView';

/**
 * The rest is spread last, so a test learner can override any default, such as the empty records.
 */
const learner = (id: number, lastname: string, rest: Partial<RangeLearner>): RangeLearner => ({
  id,
  name: `${lastname}, Ana`,
  lastname,
  firstname: 'Ana',
  lrn: `10822120000${id}`,
  profile_photo_ready: false,
  records: [],
  ...rest,
});

/**
 * October 6 is closed by its scope, and October 7 has one mark present and three missing. Reyes
 * has two periods on October 5 but only a day status on October 7, which exercises both ways of
 * showing a record. Tan is excluded on October 5.
 */
const data: AttendanceRange = {
  start: '2026-10-05',
  end: '2026-10-11',
  dates: ['2026-10-05', '2026-10-06', '2026-10-07', '2026-10-08'],
  date_scope: {
    '2026-10-06': { is_class_day: false, event_title: 'Teachers’ Day' },
    '2026-10-07': { marks: { present: 1, absent: 0, late: 0, cutting_class: 0, unmarked: 3 } },
  },
  section: { section_name: 'Sampaguita' },
  students: [
    learner(1, 'Reyes', {
      summary: { present: 2, late: 1, unmarked: 3 },
      records: [
        {
          date: '2026-10-05',
          status: 'present',
          periods: [
            { id: 11, status: 'present', subject_name: 'Music', time_start: '07:30', time_end: '08:15' },
            { id: 12, status: 'late', recorded_by: { name: 'Ben Cruz', role: 'beadle' } },
          ],
        },
        { date: '2026-10-07', status: 'present' },
      ],
    }),
    learner(2, 'Tan', { excluded_dates: ['2026-10-05'] }),
  ],
};

const onSelectDate = vi.fn();
const onOpenLearner = vi.fn();
const open = (view: 'week' | 'month' | 'calendar', familyView = false) =>
  render(
    <AttendanceRangeView
      view={view}
      range={{ data, loading: false, error: '' }}
      familyView={familyView}
      onRetry={() => {}}
      onOpenLearner={onOpenLearner}
      onSelectDate={onSelectDate}
    />,
  );
const button = (name: string | RegExp) => page.getByRole('button', { name });

/**
 * Starts as a no-op so that afterEach can call it even if the setup fails before the clock is set.
 */
let restoreClock = () => {};
// The wide viewport is set again each time, because the phone test narrows it.
beforeEach(async () => {
  vi.clearAllMocks();
  startTestServer();
  restoreClock = setClock(() => new Date('2026-10-07T08:00:00+08:00'));
  await page.viewport(1440, 900);
});
afterEach(() => restoreClock());

test('a section opens at a day that was held, and at a learner of that day', async () => {
  await open('week');
  await expect.element(button(/Tuesday.*Oct 6/)).toBeDisabled();
  await expect.element(button(/Tuesday.*Oct 6/)).toHaveAttribute('title', 'Teachers’ Day');
  await expect.element(button(/Thursday.*Future date/)).toBeDisabled();
  // The counts come from the marks in the date scope of October 7, not from adding up the
  // learners' records.
  await button(/Wednesday.*P 1 · A 0 · L 0 · C 0 · 3 marks missing.*Open daily roster/).click();
  expect(onSelectDate).toHaveBeenCalledExactlyOnceWith('2026-10-07');

  await page.getByTitle("Open REYES, Ana's attendance details for Oct 5, 2026").click();
  expect(onOpenLearner).toHaveBeenCalledExactlyOnceWith(data.students[0], '2026-10-05');
  await expect.element(page.getByTitle('Music · 7:30 AM–8:15 AM')).toHaveTextContent('P');
  await expect.element(page.getByTitle("Open TAN, Ana's attendance details for Oct 5, 2026")).toBeDisabled();
});

test('a phone shows a week of each learner in one low row, with the sums and what is unmarked', async () => {
  await page.viewport(390, 800);
  await open('week');
  const row = page.getByRole('row', { name: /REYES, Ana/ });
  await expect.element(row).toBeVisible();
  expect(row.element().getBoundingClientRect().height).toBeLessThanOrEqual(56);
  // The last five cells are the sums P, A, L, C and unmarked. The summary of Reyes has no absent
  // or cutting class entry, so those two read 0.
  const sums = row.getByRole('gridcell').elements().slice(-5);
  expect(sums.map(({ textContent }) => textContent)).toEqual(['2', '0', '1', '0', '3']);
  await page.getByRole('columnheader', { name: 'Oct 5' }).getByRole('button').click();
  expect(onSelectDate).toHaveBeenCalledExactlyOnceWith('2026-10-05');
});

test('the calendar of a section counts who was away', async () => {
  await open('calendar');
  await expect.element(button('7 0 needs attention · 3 marks missing')).toBeEnabled();
  // A string name matches part of the accessible name, so "6 —" also fits the 16th and the 26th;
  // the first match is October 6.
  await expect.element(button('6 —').first()).toBeDisabled();
});

// Each row holds a view and the day names expected in it. October 7 has no period list, so the
// week and the calendar count it as 1 period while the month shows 0 scheduled periods.
test.each([
  ['week', 'Monday Oct 5 P L 2 periods', 'Wednesday Oct 7 P 1 period', 'Thursday Oct 8 No recorded period'],
  [
    'month',
    '5 Mon, Oct P L 2 scheduled periods',
    '7 Wed, Oct P 0 scheduled periods',
    '8 Thu, Oct No record 0 scheduled periods',
  ],
  ['calendar', '5 P L 2 periods', '7 P 1 period', '8 —'],
] as const)('a family sees its own %s', async (view, ...days) => {
  await open(view, true);
  // Both children of a family may be in the class.
  for (const name of ['Reyes, Ana', 'Tan, Ana']) {
    await expect.element(page.getByRole('heading', { name })).toBeInTheDocument();
  }
  // Both learners have a button for the same day, so the first match is enough.
  for (const day of days) await expect.element(button(day).first()).toBeVisible();
});
