/*
 * Compares the report cards that a registrar downloads for a section with the final grades that
 * the API gives for the same learners. The expected grades are gathered first, by learner and
 * subject. The downloaded file is checked only for its number and size of pages, while the text is
 * taken from the sheets in the page as they are drawn. Both sides end in the same shape, so one
 * comparison covers all the grades.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

/** In the twelfth grade, where subjects of the first term are final by October. */
const section = 22;

type Finals = Record<string, string>;

beforeEach(async () => {
  school = await openSchool();
  const learners = 'SELECT learner_id FROM enrollments WHERE section_id = ? ORDER BY learner_id LIMIT 3';
  // Only the three lowest learner ids stay enrolled. The count in the download button and the six
  // pages, two for each learner, depend on this. The section is given twice because the inner
  // query has a placeholder of its own.
  school.db.run(`DELETE FROM enrollments WHERE section_id = ? AND learner_id NOT IN (${learners})`, [
    section,
    section,
  ]);
});

afterEach(() => school.close());

/** By learner, then by subject. */
async function finalsOfClassRecords(): Promise<Record<string, Finals>> {
  // A body makes the call a POST, and without one it is a GET. JSON.stringify(undefined) gives
  // undefined, so fetch then sends no body. The login is asked with an empty token, since it is
  // what provides one.
  const ask = async (path: string, token = '', body?: object) => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const method = body ? 'POST' : 'GET';
    const reply = await fetch(`${school.address}/api/v1${path}`, {
      method,
      headers,
      body: JSON.stringify(body),
    });
    return (await reply.json()).data;
  };
  const credentials = { identifier: 'principal', password: school.password };
  const { access_token } = await ask('/auth/login', '', credentials);
  const finals: Record<string, Finals> = {};
  const loads = school.db.all<{ id: number; name: string }>(
    'SELECT l.id, s.name FROM teaching_loads l JOIN subjects s ON s.id = l.subject_id WHERE section_id = ?',
    [section],
  );
  for (const { id, name } of loads) {
    const { students } = await ask(`/tavrel/class-records/${id}`, access_token);
    for (const learner of students) {
      // The spread keeps the subjects collected from earlier loads. A missing grade becomes a
      // dash, so an empty place on the card is compared as well.
      finals[learner.name] = { ...finals[learner.name], [name]: String(learner.final_grade ?? '—') };
    }
  }
  return finals;
}

/** Notes what stands on each page that is drawn for a file: the file itself holds pictures. */
const noteDrawnPages = (page: Page) =>
  page.evaluate(() => {
    const pages: string[][][] = [];
    Object.assign(window, { drawnPages: pages });
    // A sheet is read when it is taken out of the document. Its elements and their text can still
    // be reached then, and by that time it has been filled.
    new MutationObserver((changes) => {
      for (const paper of changes.flatMap(({ removedNodes }) => [...removedNodes])) {
        if (!(paper instanceof HTMLElement && paper.matches('.paper-sheet'))) continue;
        const fields = [...paper.querySelectorAll('.card-field')];
        const rows = [...paper.querySelectorAll('.sf9b-term tr')];
        // Each field or table row becomes the list of its children's texts, with the fields ahead
        // of the rows. The reading loop further down relies on this order to know the learner's
        // name first.
        pages.push([...fields, ...rows].map(({ children }) => [...children].map((part) => part.textContent)));
      }
    }).observe(document.body, { childList: true, subtree: true });
  });

test("the registrar downloads a section's report cards, with the final grades of the class records", async () => {
  const expected = await finalsOfClassRecords();
  const names = Object.keys(expected);
  expect(names).toHaveLength(3);
  // filter(Number) drops the dashes, which turn into NaN. Without this check, a match of nothing
  // but dashes would pass.
  expect(Object.values(expected).flatMap(Object.values).filter(Number).length).toBeGreaterThan(3);

  const laptop = await school.newDevice();
  const page = await laptop.newPage();
  await school.signIn(page, 'registrar', '/reports/sf9b');
  await page.getByLabel('Subsection').selectOption('Bonifacio (ICT)');
  await page
    .getByRole('button', { name: /^View SF9 for/ })
    .first()
    .click();
  await page.getByRole('dialog').getByText('Term 1 Average').waitFor();
  await page.getByRole('button', { name: 'Close', exact: true }).click();

  // Any removed sheet is noted, so this starts after the preview is closed and before the download
  // is asked for.
  await noteDrawnPages(page);
  const saved = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download all SF9 (3)' }).click();
  // Latin-1 turns each byte into one character, so the patterns can search a binary file.
  const pdf = await readFile(await (await saved).path(), 'latin1');
  // The word boundary keeps /Pages, the parent node of the page tree, out of the count.
  expect(pdf.match(/\/Type \/Page\b/g)).toHaveLength(6);
  expect(new Set(pdf.match(/\/MediaBox \[[^\]]+\]/g))).toEqual(new Set(['/MediaBox [0 0 841.89 595.28]']));

  const drawn = await page.evaluate(() => (window as unknown as { drawnPages: string[][][] }).drawnPages);
  expect(drawn).toHaveLength(6);
  const printed: Record<string, Finals> = {};
  let learner = '';
  for (const row of drawn.flat()) {
    const [label = '', value = '', final = ''] = row;
    if (label === 'Name') learner = value;
    else if (row.length === 4 && !/^(Learning Areas|Term \d Average)$/.test(label)) {
      printed[learner] = { ...printed[learner], [label]: final };
    }
  }
  expect(printed).toEqual(expected);
});
