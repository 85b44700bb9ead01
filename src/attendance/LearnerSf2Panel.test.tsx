/*
 * Tests the learner's month panel against a test server that answers for both the month and the
 * opened day. The shared variable result links the two: a put turns it to 'late', so the new mark
 * can show in the calendar just when the month is read again after the write. The clock stands at
 * October 5, 2026 and is put back after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import type { Sf2Report } from '@/forms/api';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { LearnerSf2Panel } from './LearnerSf2Panel';

let restoreClock = () => {};
beforeEach(() => {
  restoreClock = setClock(() => new Date('2026-10-05T10:00:00+08:00'));
});
afterEach(() => restoreClock());

const english = { schedule_id: 1, subject_name: 'English', term: 1, status: null, can_edit: true };
let result: 'absent' | 'late';

/**
 * An address ending in /history gets the day's periods; the rest, the put included, gets the
 * month's report.
 */
function answer({ method, url = '' }: SentRequest) {
  if (method === 'put') result = 'late';
  if (url.endsWith('/history')) return { data: { data: { selected_date_periods: [english] } } };
  const report: Sf2Report = {
    month: '2026-10',
    can_edit: true,
    dates: [{ date: '2026-10-05', day: 'Mon', number: 5, is_class_day: true }],
    students: [{ id: 31, name: 'Ana Reyes', days: { '2026-10-05': result } }],
  };
  return { data: { data: report } };
}

test('a mark changed in a day shows in the month, and the day stays open', async () => {
  result = 'absent';
  const school = startTestServer(answer);
  const onChanged = vi.fn();
  const props = {
    studentId: '31',
    schoolId: 1,
    schoolYearId: 2,
    month: '2026-10',
    onMonth: () => {},
    onChanged,
  };
  const screen = await render(<LearnerSf2Panel {...props} />);
  await expect.element(screen.getByText('Loading learner SF2 calendar')).toBeVisible();
  // Without a section the panel isn't ready and doesn't listen, so this announcement must not lead
  // to a request.
  broadcastAttendanceChanged();
  expect(school.requests).toEqual([]);

  // The section makes the same mounted panel ready, which starts its first load.
  await screen.rerender(<LearnerSf2Panel {...props} sectionId={9} />);
  await screen.getByTitle('Monday, October 5, 2026 — Absent').click();
  await screen.getByRole('button', { name: 'Late for English' }).click();
  await expect.element(screen.getByTitle('Monday, October 5, 2026 — Late')).toBeInTheDocument();
  await expect.element(screen.getByRole('dialog', { name: 'Ana Reyes · Oct 5, 2026' })).toBeVisible();
  expect(onChanged).toHaveBeenCalledOnce();
});

test('marks changed elsewhere are read again, and a failure can be tried again', async () => {
  result = 'absent';
  const school = startTestServer(answer);
  const screen = await render(
    <LearnerSf2Panel studentId={31} sectionId={9} month="2026-10" onMonth={() => {}} />,
  );
  // The pattern leaves out the mark, so one locator finds the day both as Absent and as Late.
  const day = screen.getByTitle(/^Monday, October 5/);
  await expect.element(day).toHaveTextContent('Absent');
  school.answer = () => 'unreachable';
  broadcastAttendanceChanged({ source: 'attendance-page' });
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // Changed while the error is showing: 'Late' can then come from the retry alone.
  result = 'late';
  school.answer = answer;
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(day).toHaveTextContent('Late');
});
