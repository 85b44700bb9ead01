/*
 * Follows one report about two learners from the teacher who writes it, over the adviser, to
 * guidance, who resolves it, and then reads it as each family. Every person works on a device of
 * their own, and the report number, read from the database after saving, is what they all find the
 * record by. The steps build on each other: the parents look for the agreement that guidance has
 * entered. At the end a learner with no part in it must find nothing, neither in the list nor by
 * asking the server directly.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

const phone = { viewport: { width: 390, height: 844 }, hasTouch: true };

/** Each family knows one of the two. */
const juan = 'Juan Carlos B. Dela Cruz';
const princess = 'Princess Mae L. Ocampo';
const story = 'The two learners pushed each other at the sink of the laboratory.';
const agreed = 'They shook hands and will sit apart in the laboratory.';

/**
 * The line with the number of matches tells that the list has loaded. The check for the classmate
 * depends on it, since count() does not wait and would also find nothing on an unfinished page.
 */
async function openRecords(user: string, device = {}): Promise<Page> {
  const page = await (await school.newDevice(device)).newPage();
  await school.signIn(page, user, '/anecdotal');
  await page.getByText(/view · \d+ matching/).waitFor();
  return page;
}

/**
 * Waits for the narrative and not just for the dialog, so callers can read the text at once.
 */
async function openRecord(page: Page, number: string): Promise<void> {
  await page.getByRole('button', { name: `View ${number}` }).click();
  await page.getByRole('dialog').getByText(story).waitFor();
}

/** Takes the next step, after which the record closes by itself. */
async function take(page: Page, number: string, step: string): Promise<void> {
  await openRecord(page, number);
  await page.getByRole('button', { name: step }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

async function paperOf(page: Page): Promise<string> {
  // The wait for the popup starts before the click; started afterwards, it could miss a window
  // that opens quickly.
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Print / PDF' }).click();
  const paper = await opened;
  // The window can exist before its content does, so its text is read only when this word has
  // appeared.
  await paper.getByText('Generated').waitFor();
  const text = await paper.locator('body').innerText();
  await paper.close();
  return text;
}

/** What the server answers to somebody who asks it without the client. */
async function statusFor(identifier: string, path: string): Promise<number> {
  const api = `${school.address}/api/v1`;
  // All accounts of the test school share one password, so the user name is enough to log in as
  // anybody.
  const credentials = JSON.stringify({ identifier, password: school.password });
  const reply = await fetch(`${api}/auth/login`, { method: 'POST', body: credentials });
  const { access_token } = (await reply.json()).data;
  return (await fetch(api + path, { headers: { Authorization: `Bearer ${access_token}` } })).status;
}

test('a report goes over the adviser to guidance, and each family reads of its own child alone', async () => {
  // The beadle's account opens the records of somebody who had no part in it.
  school.db.run(
    `UPDATE users SET student_id = (SELECT MAX(learner_id) FROM stays_now WHERE section_id = 12) WHERE username = 'beadle'`,
  );

  const teacher = await openRecords('teacher');
  await teacher.getByRole('button', { name: 'Add record' }).click();
  const form = teacher.getByRole('dialog');
  // A string picks an option by its label or value, an index by its position; index 1 is the
  // second option.
  const choose = (label: string, option: string | { index: number }) =>
    form.getByLabel(label).selectOption(option);
  await choose('Subsection', 'Grade 7 — Sampaguita');
  await choose('Intensity', 'Major');
  await form.getByLabel('Category / violation').fill('Fighting');
  await form.getByLabel(/^Subject \(MATATAG\)/).selectOption({ label: 'SCI7 · Science 7' });
  await choose('Subject period', { index: 1 });
  await choose('Learner selection', 'Group (two or more)');
  // The picker lists last names first, unlike the constants above, which are written as the record
  // shows them.
  for (const name of ['Dela Cruz, Juan Carlos', 'Ocampo, Princess Mae']) {
    await form.getByRole('checkbox', { name: new RegExp(name) }).check();
  }
  await choose('Evidence type', 'Attendance');
  await choose('Attendance period', 'Whole week (Monday–Sunday)');
  await form.getByRole('button', { name: 'Preview evidence' }).click();
  await form.getByText('SF2 class attendance calendar').waitFor();
  await form.getByLabel('Factual narrative').fill(story);
  await form.getByLabel('Immediate action taken').fill('Both were heard after class.');
  await form.getByRole('button', { name: 'Save and notify' }).click();
  await form.waitFor({ state: 'detached' });
  // The highest id belongs to the report just saved, since the form closes before this is read.
  const { report_no: number } = school.db.get<{ report_no: string }>(
    'SELECT report_no FROM anecdotal_records ORDER BY id DESC',
  ) ?? { report_no: '' };
  await teacher.getByRole('row', { name: number }).getByText('Pending').waitFor();

  const adviser = await openRecords('adviser');
  await take(adviser, number, 'Acknowledge');
  await take(adviser, number, 'Endorse to guidance');
  const guidance = await openRecords('guidance');
  await openRecord(guidance, number);
  await guidance.getByRole('button', { name: 'Resolve' }).click();
  // The record behind it has a Resolve button as well, so the second dialog is addressed by its
  // title.
  const resolving = guidance.getByRole('dialog', { name: `Resolve ${number}` });
  await resolving.getByLabel('What was agreed').fill(agreed);
  await resolving.getByRole('button', { name: 'Resolve' }).click();
  // With first(), this waits until no dialog is left, and it does not fail while two are open.
  await guidance.getByRole('dialog').first().waitFor({ state: 'detached' });
  await guidance.getByRole('row', { name: number }).getByText('Resolved').waitFor();

  // The same record is read twice with the names exchanged, so a page that shows both children or
  // the wrong one fails for at least one family.
  for (const [user, own, other] of [
    ['parent', juan, princess],
    ['treasurer', princess, juan],
  ] as const) {
    const parent = await openRecords(user, phone);
    await openRecord(parent, number);
    const record = parent.getByRole('dialog');
    await record.getByText(agreed).waitFor();
    // The dialog is read before printing, and both texts must pass, since the screen and the paper
    // could hide names differently.
    const [read, printed] = [await record.innerText(), await paperOf(parent)];
    for (const text of [read, printed]) {
      expect(text).toContain(own);
      expect(text).not.toContain(other);
    }
    // Only the paper needs this check; openRecord() has already waited for the story in the
    // dialog.
    expect(printed).toContain(story);
  }

  const classmate = await openRecords('beadle', phone);
  expect(await classmate.getByText(number).count()).toBe(0);
  const { id } = school.db.get<{ id: number }>('SELECT MAX(id) AS id FROM anecdotal_records') ?? { id: 0 };
  // An empty list proves only what the client shows. The server itself has to answer that there is
  // no such record.
  expect(await statusFor('beadle', `/anecdotal/records/${id}`)).toBe(404);
});
