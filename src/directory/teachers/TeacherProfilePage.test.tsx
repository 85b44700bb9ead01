/*
 * Runs the profile page in a browser against a test server that answers by address: one reply for
 * the class program, another for the teacher. The first test covers the order and merging of
 * program rows and the tab kept in the address, the second what still shows when one or both
 * requests are refused.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { TeacherProfilePage } from './TeacherProfilePage';

/**
 * The middle name `N/A` must not reach the heading, which is expected to read “Tala Lakan”.
 */
const teacher = {
  id: 7,
  firstname: 'Tala',
  middlename: 'N/A',
  lastname: 'Lakan',
  is_active: 1,
  sections: [{ id: 2, grade_level: 9, name: 'Rizal', is_advisory: true }],
  subject_areas: [{ key: 'science', name: 'Science', source: 'class_program' }],
};
const biology = {
  id: 5,
  class_id: 5,
  day: 'Tuesday',
  time_start: '07:30',
  time_end: '',
  subject: { name: 'Biology' },
  section_name: 'Rizal',
};
/**
 * Three entries make two rows: ids 5 and 7 share `class_id` 5 and count as one class. Tuesday is
 * listed before Monday so that the sorting shows.
 */
const entries = [
  biology,
  // After the days of a substitute.
  { ...biology, id: 7, effective_start: '2026-10-17' },
  { id: 6, day: 'Monday', time_start: '09:00', time_end: '10:00', subject_name: 'Chemistry' },
];

test('opens on the tab of its address, and the overview has none', async () => {
  startTestServer(({ url }) => ({ data: { data: url.includes('class-program') ? { entries } : teacher } }));
  const { router } = await openInWorkspace(<TeacherProfilePage />, '/teachers/7?tab=program');
  await expect.element(page.getByRole('heading', { name: 'Tala Lakan' })).toBeVisible();
  const rows = page.getByRole('row');
  await expect.element(rows.nth(1)).toHaveTextContent('Monday09:00–10:00Chemistry——');
  await expect.element(rows.nth(2)).toHaveTextContent('Tuesday07:30Biology');
  await expect.element(page.getByRole('tab', { name: 'Class program (2)' })).toBeVisible();

  await page.getByRole('tab', { name: 'Sections & subjects (1)' }).click();
  await expect.element(page.getByText('Class adviser')).toBeVisible();
  await page.getByRole('tab', { name: 'Overview' }).click();
  // The overview is the default, so going back to it takes `tab` out of the address.
  expect(router.state.location.search).toBe('');
});

test('stands without the class program, and not without the teacher', async () => {
  const refusal = { status: 404, data: { message: 'This teacher was not found.' } };
  const server = startTestServer(({ url }) =>
    url.includes('class-program') ? refusal : { data: { data: teacher } },
  );
  await openInWorkspace(<TeacherProfilePage />, '/teachers/7');
  await expect.element(page.getByRole('tab', { name: 'Class program (0)' })).toBeVisible();
  // From now on both requests are refused, and without the teacher the page has nothing to show.
  server.answer = () => refusal;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByText('Teacher profile unavailable')).toBeVisible();
  await expect.element(page.getByText('This teacher was not found.')).toBeVisible();
});
