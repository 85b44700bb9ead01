/*
 * Two tests open the attendance panel against a test server that answers by request method alone.
 * The first counts requests, to show that a check-in sends one put and that the sheet is read
 * again only after a refusal. The second opens the same meeting under two dates and expects a
 * refused entry to be gone under the later one.
 */
import { expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AttendancePanel } from './AttendancePanel';
import type { PtaParticipant } from './records';

const participants = ['Ana Cruz', 'Ben Lim', 'Carla Diaz'].map(
  (learner, index): PtaParticipant => ({
    student_id: index + 1,
    parent_id: index + 11,
    parent: `Parent of ${learner}`,
    relationship: 'Mother',
    learner,
    spoken_name: learner,
    lrn: `10${index}`,
    section_id: 7,
    section_name: 'Sampaguita',
    student_sex: 'Female',
    attendance_status: null,
  }),
);
/**
 * The viewer flag is left out here, and the panel takes a missing flag as no student viewer.
 */
const sheet = { participants, manual_attendees: [], summary: {}, can_take_attendance: true };

test('families are checked in without the whole list being read again, unless one was refused', async () => {
  setAuthToken('token-810');
  // The server builds its answer at each request from this variable, so changing it later changes
  // the next reply without a new server.
  let refused: number[] = [];
  const { requests } = startTestServer(({ method }) => ({
    data: { data: method === 'get' ? { ...sheet, is_student_viewer: false } : { stored: 1, refused } },
  }));
  const { screen } = await openInWorkspace(
    <AttendancePanel meeting={{ id: 1, title: 'Assembly', date: '2026-10-06' }} />,
    '/',
    {
      actorId: 810,
    },
  );
  const sent = (asked: string) => requests.filter(({ method }) => method === asked).length;
  // The number of saves is a running total for the test, not one per call. It is awaited first
  // because the saved text may still stand there from the check-in before.
  async function checkIn(learner: string, saves: number) {
    await screen.getByRole('row', { name: learner }).getByRole('button', { name: 'Select attendee' }).click();
    await screen.getByRole('button', { name: `Parent of ${learner}` }).click();
    await expect.poll(() => sent('put')).toBe(saves);
    await expect.element(screen.getByText('All attendance is saved.')).toBeVisible();
  }
  await checkIn('Ana Cruz', 1);
  await checkIn('Ben Lim', 2);
  await expect.element(screen.getByRole('button', { name: 'P · Attended' })).toHaveLength(2);
  expect(sent('get')).toBe(1);

  // Carla Diaz has index 2, so her student_id is 3.
  refused = [3];
  await checkIn('Carla Diaz', 3);
  await expect.element(screen.getByText(/was not recorded/)).toBeVisible();
  // One get from the opening and one after the refusal.
  expect(sent('get')).toBe(2);
});

test('who checked in before the meeting was put off, and was refused, is asked again on its day', async () => {
  setAuthToken('token-811');
  // The clock stands on the morning of the first meeting date, so the check-in is made on the day
  // itself.
  const restoreClock = setClock(() => new Date('2026-10-06T07:30:00+08:00'));
  startTestServer(({ method }) =>
    method === 'get'
      ? { data: { data: sheet } }
      : { status: 422, data: { message: 'Come on the day itself.' } },
  );
  const open = async (date: string) =>
    (
      await openInWorkspace(<AttendancePanel meeting={{ id: 2, title: 'Assembly', date }} />, '/', {
        actorId: 811,
      })
    ).screen;
  const before = await open('2026-10-06');
  await before.getByRole('button', { name: 'Select attendee' }).first().click();
  await before.getByRole('button', { name: 'Parent of Ana Cruz' }).click();
  await expect.element(before.getByText('Come on the day itself.')).toBeVisible();
  await expect.element(before.getByRole('button', { name: 'P · Attended' })).toBeVisible();
  await before.unmount();

  // The meeting id is still 2 and only the date has moved a week, so three unmarked learners mean
  // that the earlier mark was not carried over.
  const after = await open('2026-10-13');
  await expect.element(after.getByRole('button', { name: 'Select attendee' })).toHaveLength(3);
  restoreClock();
});
