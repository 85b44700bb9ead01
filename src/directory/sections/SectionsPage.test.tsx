/*
 * Opens the sections page against a test server and checks what a reader finds on screen, on paper
 * and in the details dialog. The server answers the request for options apart from the others, and
 * in some tests the one for students too. Access is narrowed for each test as needed, and printing
 * is imitated by dispatching beforeprint and afterprint.
 */
import { expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { SectionsPage } from './SectionsPage';

const sectionOf = (id: number, grade_level: number) => ({
  id,
  section_name: `Section ${id}`,
  grade_level_id: id,
  grade_level,
  total_count: 20,
});
/**
 * The id is the position in the array, so grade 7 has id 0 and grade 8 has id 1.
 */
const grade_levels = [7, 8].map((level, id) => ({ id, level, name: `Grade ${level}` }));
/**
 * Names the grade 7 section alone, so a figure for grade 8 has to come from the listed records.
 */
const options = { grade_levels, sections: [sectionOf(1, 7)], can_manage_records: false };

test('a reader of one class finds the sections of every grade', async () => {
  const server = startTestServer(({ url }) => ({
    data: {
      data: url === '/tavrel/options' ? options : { data: [sectionOf(1, 7), sectionOf(2, 8)], summary: {} },
    },
  }));
  const { screen } = await openInWorkspace(<SectionsPage />, '/sections', {
    access: { canManageRecords: false },
  });
  await screen.getByRole('button', { name: '20 Grade 8' }).click();
  // The request follows the click with a delay, so the latest one is polled until it carries the
  // grade.
  await vi.waitFor(() => expect(server.requests.at(-1)?.params).toMatchObject({ grade_level: '8' }));

  // The printed list says which ones it names.
  await screen.getByRole('searchbox').fill('Sec');
  window.dispatchEvent(new Event('beforeprint'));
  await expect.element(screen.getByText('Grade 8 · “Sec”')).toBeVisible();
  window.dispatchEvent(new Event('afterprint'));
});

test('on paper, a section of Senior High School is followed by its classes', async () => {
  // Two classes share the base name Luna, but no record is called just that, so the page has to
  // make the row for Luna itself.
  const classes = ['Luna (ABM)', 'Luna (STEM)'].map((section_name, at) => ({
    ...sectionOf(at + 1, 11),
    grade_level_id: 5,
    section_name,
  }));
  startTestServer(({ url }) => ({
    data: { data: url === '/tavrel/options' ? options : { data: classes, summary: {} } },
  }));
  const { screen } = await openInWorkspace(<SectionsPage />, '/sections', {
    access: { canManageRecords: false },
  });
  const names = () => [...document.querySelectorAll('.record-cards strong')].map((name) => name.textContent);
  // names() reads the document at once without waiting, so the list must be on screen first.
  await expect.element(screen.getByText('Click to expand')).toBeVisible();
  expect(names()).toEqual(['Luna']);
  window.dispatchEvent(new Event('beforeprint'));
  // Checked without waiting, as a browser prints what is there when the beforeprint handlers have
  // returned.
  expect(names()).toEqual(['Luna', 'Luna (ABM)', 'Luna (STEM)']);
  window.dispatchEvent(new Event('afterprint'));
});

test('the details of a class whose learners are not for the reader still say how many it has', async () => {
  startTestServer(({ url }) => {
    if (url === '/tavrel/options') return { data: { data: options } };
    // No learners come back, though the section's record says 20.
    const data = url === '/tavrel/students' ? [] : [sectionOf(1, 7)];
    return { data: { data: { data, summary: {} } } };
  });
  const { screen } = await openInWorkspace(<SectionsPage />, '/sections', {
    access: { canManageRecords: false, canManageSectionEnrollment: false },
  });
  await screen.getByRole('button', { name: /^Section 1 .* learners/ }).click();
  const details = screen.getByRole('dialog');
  await expect.element(details.getByText('No linked records.')).toBeVisible();
  // The table stays empty, yet the count falls back to the record's 20, because this reader
  // doesn't keep the class list.
  await expect.element(details.getByRole('list', { name: 'Learners' })).toHaveTextContent('20 Learners');
});

test('a section that is deleted leaves the learners of its subsections where they are', async () => {
  // Luna has 3 learners and Luna (STEM) 4. The question has to name Luna's own 3, not the 7 of
  // both together.
  const classes = ['Luna', 'Luna (STEM)'].map((section_name, at) => ({
    ...sectionOf(at + 1, 11),
    grade_level_id: 5,
    section_name,
    total_count: 3 + at,
  }));
  startTestServer(({ url }) => ({
    data: {
      data:
        url === '/tavrel/options' ? { ...options, can_manage_records: true } : { data: classes, summary: {} },
    },
  }));
  const { screen } = await openInWorkspace(<SectionsPage />, '/sections');
  await screen.getByTitle('Actions for Luna').click();
  await screen.getByRole('button', { name: 'Delete Luna' }).click();
  await expect
    .element(screen.getByText(/can’t be brought back\. 3 learners will be without a section/))
    .toBeVisible();
});

// Both parameter names must lead to the same dialog, and to section 2 though it isn't the first in
// the list.
test.each(['section', 'section_id'])('a link opens its %s', async (name) => {
  startTestServer(({ url }) => {
    if (url === '/tavrel/options') return { data: { data: options } };
    const data = url === '/tavrel/students' ? [] : [sectionOf(1, 7), sectionOf(2, 8)];
    return { data: { data: { data, summary: {} } } };
  });
  const { screen } = await openInWorkspace(<SectionsPage />, `/sections?${name}=2`, {
    access: { canManageRecords: false },
  });
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('Section 2');
});
