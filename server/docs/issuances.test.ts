/*
 * Checks the listing, search, PDF and synchronization of issuances against one school that all
 * tests share. What one test opens or collects therefore stays so for those after it: the search
 * test needs a memo that nobody has opened yet, and the last test adds a document to the list.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { Issuance } from '../../src/docs/issuances/records.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asRegistrar: Send;
beforeAll(async () => {
  school = openTestSchool();
  asRegistrar = await school.signIn('registrar');
});
afterAll(() => school.server.close());

async function list(query: string) {
  const reply = await asRegistrar('GET', `/issuances?${query}`);
  const { data, meta } = reply as unknown as { data: { data: Issuance[] }; meta: Record<string, unknown> };
  return { found: data.data, page: data, meta };
}

/**
 * The answer is a PDF and not JSON, so this goes to the server's fetch with a token from a login
 * of its own.
 */
async function open(id: number | undefined, username: string) {
  const { data } = await school.send('POST', '/auth/login', {
    identifier: username,
    password: 'Paaralan-2026',
  });
  const headers = { Authorization: `Bearer ${data.access_token}` };
  return school.server.fetch(new Request(`http://school.test/api/v1/issuances/${id}/pdf`, { headers }));
}

it('finds the words of a document once somebody has opened it, and shows where they stand', async () => {
  const words = 'search=borrower+missing';
  // Nothing is found yet, because these words stand only in the document's text, which isn't
  // searched before the first opening.
  expect((await list(words)).found).toEqual([]);
  const [memo] = (await list('search=laptops')).found;
  expect(memo).toMatchObject({ cached: false, search_snippet: null });

  // The nurse opens it and the registrar then finds it: the opening counts for the document, not
  // for each reader.
  const pdf = await open(memo?.id, 'nurse');
  expect((await pdf.text()).slice(0, 5)).toBe('%PDF-');
  expect((await list(words)).found).toMatchObject([
    { id: memo?.id, cached: true, search_snippet: expect.stringContaining('last borrower') },
  ]);
});

it.each([
  ['learner', ''],
  ['parent', ''],
  ['adviser', 'parent'],
])('is closed to the %s %s, the documents too', async (username, mode) => {
  const send = await school.signIn(username);
  for (const path of ['/issuances', '/issuances/1/pdf']) {
    expect((await send('GET', path, undefined, { 'X-Nimbra-Work-Mode': mode })).status).toBe(403);
  }
});

it('counts all that match, whatever page is shown', async () => {
  // With five to a page and the oldest first, the first entry of page 2 is the sixth oldest since
  // 2015.
  const { found, page, meta } = await list('type=all&sort=oldest&date_from=2015-01-01&page=2&per_page=5');
  expect(found).toHaveLength(5);
  expect(page).toMatchObject({ current_page: 2, per_page: 5 });
  expect(found[0]?.title).toContain('No. 10, s. 2024');
  expect(meta).toMatchObject({ matching_total: (page as { total?: number }).total });
  expect(meta.type_counts).toMatchObject({ morvad_order: 7 });
  // One day as both limits must still find what was issued at 08:00 on it, so the time of day may
  // not count in the comparison.
  const day = '2026-09-30';
  expect((await list(`date_from=${day}&date_to=${day}`)).found).toMatchObject([
    { issued_at: `${day}T08:00:00+08:00` },
  ]);
});

it('lists what was published since the last synchronization, and nothing of tomorrow', async () => {
  const newest = async () => (await list('')).found[0]?.title;
  const before = await newest();
  // Exactly one waiting document is due by now; one with a later date would raise the count.
  expect((await asRegistrar('POST', '/issuances/sync')).data).toEqual({ added: 1 });
  expect(await newest()).toContain('Learning Action Cell sessions');
  expect(await newest()).not.toBe(before);
  const asTeacher = await school.signIn('teacher');
  expect((await asTeacher('POST', '/issuances/sync')).status).toBe(403);
});
