/*
 * Runs the learners page in a real browser against a small server in memory that holds one
 * learner. The tests go through the buttons and dialogs as a reader would, then check the
 * messages, the list or the measured layout. What a dialog saves changes the stored learner, so
 * the next reading of the list shows it.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { finderOf } from '@/app/textSearch';
import type { Learner } from '../records';
import { LearnersPage } from './LearnersPage';

// The last test measures boxes in pixels, so the size of the window must be the same at each
// start.
beforeEach(() => page.viewport(1000, 650));

/** A school of one learner. */
function openList(learner: Partial<Learner>, address: string, saved = {}) {
  // Kept per call, so one test's changes don't reach the next. Any request other than a get is
  // merged into it, whatever its address, and answered with `saved`.
  let stored = learner;
  startTestServer(({ url, method, params, data }) => {
    if (method !== 'get') {
      stored = { ...stored, ...JSON.parse(data ?? '{}') };
      return { data: { data: saved } };
    }
    // The first two of these answers keep the rest of the page supplied: the directory is visible,
    // and other addresses get empty lists.
    if (url === '/tavrel/section-visibility') return { data: { data: { sections: { directory: true } } } };
    if (url !== '/tavrel/students') return { data: { data: { grade_levels: [], sections: [], data: [] } } };
    // The search really is applied to what is stored now. A learner who was renamed is therefore
    // no longer found by the old name, on which the first test depends.
    const isFound = finderOf(String(params?.search ?? ''))(stored.lrn, stored.lastname, stored.firstname);
    return { data: { data: { data: isFound ? [stored] : [], summary: {} } } };
  });
  return openInWorkspace(<LearnersPage />, address, {
    access: { canManageRecords: true, canManageSectionEnrollment: true },
  });
}

const learner = {
  id: 7,
  lrn: '108213200052',
  lastname: 'Abella',
  firstname: 'Sebastian',
  sex: 'Male',
  section_name: 'Sampaguita',
  can_edit: true,
};

// After the save, the old surname in the address matches nobody on the server. The learner stays
// in sight only if the page puts the new name in the search box and asks again.
test('who corrects what they searched for goes on seeing the learner', async () => {
  const { screen } = await openList(learner, '/students?search=Abella');
  await screen.getByRole('button', { name: /^Rename/ }).click();
  await screen.getByLabelText('Last name').fill('Abelia');
  await screen.getByRole('button', { name: 'Save name' }).click();
  await expect.element(screen.getByRole('link', { name: 'Abelia, Sebastian' })).toBeVisible();
  await expect.element(screen.getByRole('searchbox')).toHaveValue('Abelia, Sebastian');
});

// The remark comes from the server's answer to the save, not from the page, so the test shows that
// it is carried through to the notice.
test('a corrected LRN is saved with what became of the other record that had it', async () => {
  const remark = 'The deactivated record of Abella, S. had it.';
  const filled = { birthdate: '2013-02-03', grade_level: 7, section_id: 1, enrollment_date: '2026-06-01' };
  const { screen } = await openList({ ...learner, ...filled }, '/students', { remark });
  await screen.getByRole('button', { name: /^Edit/ }).click();
  await screen.getByRole('dialog').getByLabelText(/LRN/).fill('108240990002');
  await screen.getByRole('button', { name: /^Save/ }).click();
  await expect.element(screen.getByText(`Student saved. ${remark}`)).toBeVisible();
});

// The placement includes a section because the page doesn't offer the attendance dates for a
// learner without one.
test('whoever records a dropout reads that it is saved', async () => {
  const placed = { section_id: 1, grade_level: 7, attendance_start_date: '2026-06-01' };
  const { screen } = await openList({ ...learner, ...placed }, '/students');
  await screen.getByRole('button', { name: /^Set attendance dates/ }).click();
  await screen.getByLabelText('Exit classification').selectOptions('Dropped out');
  await screen.getByLabelText('Last attendance date').fill('2026-10-02');
  await screen.getByLabelText('Reason').selectOptions('b.1 Illness');
  await screen.getByRole('button', { name: 'Record dropout' }).click();
  const saved = screen.getByText('The attendance dates of Sebastian Abella are saved.');
  await expect.element(saved).toBeVisible();
});

// The section also brings the attendance button into the row, which leaves less room for the rest.
test('beside a long name, the section stays one word and the buttons one line', async () => {
  const long = {
    lastname: 'Macaraeg-Villanueva',
    firstname: 'Sebastian Emmanuel Christopher Alexander',
    middlename: 'Evangelista-Gatchalian',
  };
  const { screen } = await openList({ ...learner, ...long, section_id: 1 }, '/students');
  const boxOf = (name: string | RegExp) =>
    screen.getByRole('button', { name }).element().getBoundingClientRect();
  // The measurements below are taken once and not retried, so the row must be on the screen first.
  await expect.element(screen.getByText('Sampaguita')).toBeVisible();
  // A height under 30 pixels leaves room for one line of text; equal tops mean that the buttons
  // haven't wrapped.
  expect(boxOf('Sampaguita').height).toBeLessThan(30);
  expect(boxOf(/^Delete/).top).toBe(boxOf(/^Rename/).top);
  // What the menu leaves of a small screen: the name has room for its words.
  screen.container.style.width = '714px';
  // Looked up and measured after the container has been narrowed, so the width is that of the
  // small layout.
  const name = screen.getByRole('link', { name: /^Macaraeg/ }).element();
  expect(name.getBoundingClientRect().width).toBeGreaterThan(100);
});
