/*
 * Runs the whole page in a real browser against a test server whose answers a test can swap
 * halfway, to make a request fail, wait or bring new data. The cases follow the user: choosing a
 * section, searching, opening and printing a record, downloading a section's cards, and reading
 * one's own record. Creating file addresses and clicking download links are replaced, so PDF files
 * land in a shared list that the tests inspect.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessFlags } from '@/app/access/types';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { ReportForm } from '../api';
import { reportOf, subjectOf } from '../testReports';
import { SchoolFormsPage } from './SchoolFormsPage';

const sections = [
  { id: 12, name: 'Rizal - A', base_name: 'Rizal', grade_level: 12 },
  { id: 11, name: 'Luna - A', base_name: 'Luna', grade_level: 11 },
];
/**
 * Section 12 gets the ids 1200 to 1204 and the names “Learner 120, Ana” to “Learner 124, Ana”. The
 * first two are male, so they also come first in the sorted roster.
 */
const learnersOf = (section: number) =>
  Array.from({ length: 5 }, (_, index) => ({
    id: section * 100 + index,
    name: `Learner ${section}${index}, Ana`,
    sex: index < 2 ? 'M' : 'F',
    lrn: `10000000${section}0${index}`,
  }));

/**
 * The PDF files made during a test, in order; an empty list proves that nothing was saved.
 */
const files: Blob[] = [];

beforeEach(async () => {
  await page.viewport(1280, 800);
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    // Photos pass here too.
    if (file instanceof Blob && file.type === 'application/pdf') files.push(file);
    return 'blob:test';
  });
  // Keeps a download link from really being followed by the test browser.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
});

afterEach(() => {
  // The array is emptied in place, as the spy pushes into this same one in the next test.
  files.length = 0;
  vi.restoreAllMocks();
});

const staff = { canViewSf9: true, canViewSchoolForms: true };

/**
 * The usual server: sections always, learners once a section is named, and for other addresses a
 * report of the learner with the requested id.
 */
function answer({ url, params }: SentRequest): { data: unknown } {
  const section = Number(params.section_id ?? 0);
  if (url.endsWith('/options')) {
    return { data: { data: { sections, students: section ? learnersOf(section) : [] } } };
  }
  const student = learnersOf(section).find(({ id }) => id === Number(params.student_id));
  return { data: { data: reportOf({ student }) } };
}

/**
 * Returns the server so that a test can replace its answer after the page has loaded; later
 * requests then get the new one.
 */
async function openForm(type: ReportForm, access: Partial<AccessFlags> = staff, reply = answer) {
  const server = startTestServer(reply);
  await openInWorkspace(<SchoolFormsPage type={type} />, `/reports/${type}`, { access });
  return server;
}

test('a roster stands under its own section alone', async () => {
  const server = await openForm('sf9');
  await expect.element(page.getByText('LEARNER 120, Ana')).toBeVisible();
  // Just the roster of section 11 fails. The learners of section 12 must not remain under the new
  // choice while its error is shown.
  server.answer = (request) =>
    request.params.section_id === 11 ? { status: 500, data: { message: 'Out of order' } } : answer(request);
  await userEvent.selectOptions(page.getByLabelText('Grade level'), 'Grade 11');
  await expect.element(page.getByText('Out of order')).toBeVisible();
  await expect.element(page.getByText('LEARNER 120, Ana')).not.toBeInTheDocument();
  server.answer = answer;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('LEARNER 110, Ana')).toBeVisible();
});

// The hint about other classes depends on the number of sections, so it is left out for a user
// with one.
test.each([
  [2, 'These are the learners of Rizal - A. “Search Nimbra” tells a learner’s class: choose that above.'],
  [1, 'These are the learners of Rizal - A.'],
])('a search without a match says whose learners these are, to who has %i classes', async (count, text) => {
  await openForm('sf9', staff, (request) =>
    request.url.endsWith('/options')
      ? { data: { data: { sections: sections.slice(0, count), students: learnersOf(12) } } }
      : answer(request),
  );
  await page.getByLabelText('Search learner').fill('Zamora');
  await expect.element(page.getByText(text, { exact: true })).toBeVisible();
});

test('a printed record is saved under the name of its learner', async () => {
  await openForm('sf9');
  await page.getByRole('button', { name: 'View SF9 for LEARNER 121, Ana' }).click();
  // The title is checked inside print because that is the moment when the browser takes it as the
  // file name.
  const print = vi.spyOn(window, 'print').mockImplementation(() => {
    expect(document.title).toBe('School Form 9 · Learner 121, Ana');
  });
  await page.getByRole('dialog').getByRole('button', { name: 'Print / PDF' }).click();
  // A failed expectation in the mock is recorded as “throw”, so “return” proves both that print
  // was called once and that the title was right. Polling allows for printing that starts after
  // the click has been handled.
  await expect.poll(() => print.mock.results.map(({ type }) => type)).toEqual(['return']);
});

test("the browser's own print command prints an open record alone", async () => {
  await openForm('sf9');
  // Plays both events of the browser's print command and reads, between them, which paper is
  // marked. Without a mark the whole page would be printed.
  const printed = () => {
    window.dispatchEvent(new Event('beforeprint'));
    const paper = document.querySelector('[data-print-paper]')?.textContent;
    window.dispatchEvent(new Event('afterprint'));
    return paper ?? 'the page';
  };
  // Learner 120 is opened a second time to show that closing a record clears its mark and that
  // opening it anew sets it again.
  for (const learner of [120, 121, 120]) {
    await page.getByRole('button', { name: `View SF9 for LEARNER ${learner}, Ana` }).click();
    await expect.poll(printed).toContain(`LEARNER ${learner}`);
    await page.getByRole('dialog').getByText('Close', { exact: true }).click();
    await expect.poll(printed).toBe('the page');
  }
});

test('a record that cannot be laid out is asked for again', async () => {
  const server = await openForm('sf9');
  const view = page.getByRole('button', { name: 'View SF9 for LEARNER 121, Ana' });
  await expect.element(view).toBeVisible();
  // An empty object has no section or school year, so getReport throws its own error although the
  // request succeeded.
  server.answer = () => ({ data: { data: {} } });
  await view.click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByText('The server sent no record.', { exact: false })).toBeVisible();
  server.answer = answer;
  await dialog.getByRole('button', { name: 'Try again' }).click();
  await expect.element(dialog.getByText('LEARNER 121, ANA', { exact: true })).toBeVisible();
  await expect.element(dialog.getByRole('button', { name: 'Filled PDF' })).toBeEnabled();
});

test('a whole section becomes one file, or none', async () => {
  const server = await openForm('sf9b');
  await page.getByLabelText('Search learner').fill('Learner 110');
  await expect.element(page.getByText('These are the learners of Rizal - A.')).toBeVisible();
  // The search is left filled in on purpose: the button still counts all five learners of the
  // section, not those that match.
  await page.getByLabelText('Search learner').fill('120');
  const download = page.getByRole('button', { name: 'Download all blank SF9 (5)' });
  // 1204 is the last of the five, so four reports may already have arrived when this one is
  // refused. Still no file may be made.
  server.answer = (request) =>
    request.params.student_id === 1204 ? { status: 403, data: { message: 'Not yours' } } : answer(request);
  await download.click();
  await expect.element(page.getByText('Not yours')).toBeVisible();
  expect(files).toEqual([]);

  server.answer = answer;
  await download.click();
  // Two pages for each of five learners make ten. In the file name, the space, hyphen and space of
  // “Rizal - A” become three hyphens.
  const done = 'sf9-rizal---a-all-blank.pdf downloaded for 5 learners (10 imposed pages).';
  // Ten pages are drawn in steps, and a busy machine pauses between any two of them.
  await expect.element(page.getByText(done), { timeout: 240_000 }).toBeVisible();
  const pdf = await files[0]?.text();
  // Counts the page objects in the PDF's text; the pattern passes over the “/Pages” entries, which
  // hold the page tree.
  expect(pdf?.match(/\/Type \/Page\b(?!s)/g)).toHaveLength(10);
});

test('a cancelled download saves nothing', async () => {
  const server = await openForm('sf9b');
  await expect.element(page.getByText('LEARNER 120, Ana')).toBeVisible();
  // The promise's executor runs at once and puts the real resolve in place of this empty function.
  let goOn = () => {};
  const cancelled = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Replies are held back until goOn is called, so Cancel is sure to be clicked while the reports
  // are still on their way. That they arrive afterwards must not bring the download back to life.
  server.answer = (request) => cancelled.then(() => answer(request));
  await page.getByRole('button', { name: 'Download all blank SF9 (5)' }).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  goOn();
  await expect.element(page.getByText('The download was cancelled.')).toBeVisible();
  expect(files).toEqual([]);
});

test('a learner without a profile picture sees no grades and can have the blank card', async () => {
  const grade_access = { requires_profile_photo: true, grades_visible: false, message: 'Add a picture.' };
  // The reader must be the student as well: locked grades hide the filled file from students, not
  // from staff.
  const locked = { data: { data: reportOf({ viewer_mode: 'student', grade_access }) } };
  await openForm('sf9', { canViewSf9: true, isStudent: true }, (request) =>
    request.url.endsWith('/options') ? answer(request) : locked,
  );
  await expect.element(page.getByText('Profile picture required', { exact: false })).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Update profile picture' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Blank grades PDF' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Filled PDF' })).not.toBeInTheDocument();
  await expect.element(page.getByText('Life Skills')).not.toBeInTheDocument();
});

test('a learner who refreshes the page sees the present grades', async () => {
  // Builds a server that gives the same subject a chosen present grade, so that a change on screen
  // can come from nothing but a new request.
  const withGrade = (temporary_grade: number) => (request: SentRequest) =>
    request.url.endsWith('/options')
      ? answer(request)
      : {
          data: {
            data: reportOf({
              viewer_mode: 'student',
              subjects: [subjectOf('Life Skills', { temporary_grade })],
            }),
          },
        };
  const server = await openForm('sf9', { canViewSf9: true, isStudent: true }, withGrade(81));
  await expect.element(page.getByRole('button', { name: 'Life Skills' })).toHaveTextContent('81');
  // The new grade is on the server before the refresh, and the click has to fetch the report again
  // for 84 to replace 81.
  server.answer = withGrade(84);
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByRole('button', { name: 'Life Skills' })).toHaveTextContent('84');
});
