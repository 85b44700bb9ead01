/*
 * Asks the search of a test school as readers of different roles and compares what comes back with
 * what each of them can open elsewhere. All tests share one server, started before the first and
 * closed after the last, and nothing undoes what they write to its database. So their order
 * matters: a teacher called Reyes is looked for before a later test renames every Reyes, and the
 * last test gives all learners the same middle name. The spelling helper is also called directly
 * with small word lists, without the server.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { spelledAlike } from '../../src/app/search/spelledAlike.ts';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

/**
 * Signs in anew on each call and keeps the titles in the order of the reply, which the test of
 * surnames relies on.
 */
async function find(who: string, text: string) {
  const send = await school.signIn(who);
  const { results, suggestions } = (await send('GET', `/tavrel/search?q=${encodeURIComponent(text)}`)).data;
  return { titles: results.map(({ title }: { title: string }) => title), suggestions };
}

it('finds people by any of their names and learners by their number, each within reach', async () => {
  expect((await find('adviser', 'juan dela cruz')).titles).toEqual(['Dela Cruz, Juan Carlos Bautista']);
  expect((await find('principal', 'reyes maria')).titles).toContain('Reyes, Maria Lourdes Salonga');
  const { lrn } = school.server.db.get<{ lrn: string }>(
    "SELECT lrn FROM learners WHERE lastname = 'Dela Cruz' AND firstname = 'Juan Carlos'",
  ) ?? { lrn: '' };
  expect((await find('principal', lrn)).titles).toEqual(['Dela Cruz, Juan Carlos Bautista']);
  expect((await find('parent', lrn)).titles).toEqual(['Dela Cruz, Juan Carlos Bautista']);
  // The same number that finds the learner for a parent gives a beadle nothing, so a matching
  // number doesn't widen anybody's reach.
  expect((await find('beadle', lrn)).titles).toEqual([]);
});

it('finds for each reader only what opens to them', async () => {
  // Result types are singular and the routes plural. Payments have no entry here, so the filter
  // below leaves them out of the requests for single records.
  const addresses = { learner: 'students', teacher: 'teachers', section: 'sections' };
  for (const who of ['learner', 'parent', 'teacher', 'principal']) {
    const send = await school.signIn(who);
    const searches = ['sampaguita', 'an', 'pay-2026'].map((text) => send('GET', `/tavrel/search?q=${text}`));
    const results = (await Promise.all(searches)).flatMap(({ data }) => data.results);
    const kinds = new Set(results.map(({ type }: { type: string }) => type));
    // Without this the loop below would pass on an empty list. Further kinds may turn up as well.
    expect([...kinds]).toEqual(expect.arrayContaining(['section', 'learner', 'teacher', 'payment']));
    const records = results.filter(({ type }: { type: string }) => type in addresses);
    for (const { type, id } of records as { type: keyof typeof addresses; id: number }[]) {
      const { status } = await send('GET', `/tavrel/${addresses[type]}/${id}`);
      // Only the status can differ; the rest is compared so that a failure names the reader and
      // the record.
      expect([who, type, id, status]).toEqual([who, type, id, 200]);
    }
  }
});

it('finds the payments that the reader’s own payments page shows', async () => {
  type Notice = { id: number; collections: { id: number }[] };
  for (const who of ['parent', 'beadle', 'adviser', 'principal']) {
    const send = await school.signIn(who);
    const { categories } = (await send('GET', '/payments')).data;
    // Builds the same paths as the search gives, from what the payments page lists for this
    // reader.
    const shown = (categories as Notice[]).flatMap(({ id, collections }) =>
      collections.map((payment) => `/payments?notice=${id}&payment=${payment.id}`),
    );
    const { results } = (await send('GET', '/tavrel/search?q=pay-2026')).data;
    // An empty list is contained in any other, so the next check proves something only if there
    // are results.
    expect(results, who).not.toEqual([]);
    // Each path found must be on the page, but not the other way round, as the search cuts its
    // list.
    expect(shown, who).toEqual(expect.arrayContaining(results.map(({ path }: { path: string }) => path)));
  }
  expect((await find('librarian', 'pay-2026')).titles).toEqual([]);
  // Without a condition this changes every payment, for the tests that follow too. The principal
  // finds the new reference, while a parent, who has just found payments by another text, doesn't.
  school.server.db.run("UPDATE payments SET reference = 'OR-7781'");
  expect((await find('principal', 'or-7781')).titles).not.toEqual([]);
  expect((await find('parent', 'or-7781')).titles).toEqual([]);
});

it('finds books, equipment and requests for whoever can open their pages', async () => {
  // Takes an item that the learner has asked to borrow, so that one name can lead both to the item
  // and to the request.
  const { name } = school.server.db.get<{ name: string }>(
    `SELECT i.name FROM inventory_items i JOIN borrowing_request_items q ON q.item_id = i.id
     JOIN borrowing_requests r ON r.id = q.request_id JOIN learners l ON l.id = r.borrower_learner_id
     WHERE l.firstname = 'Juan Carlos'`,
  ) ?? { name: '' };
  // A set keeps the order in which kinds first appear, so the librarian's list also checks that
  // items come before requests.
  const found = async (who: string, text: string) => {
    const send = await school.signIn(who);
    const { results } = (await send('GET', `/tavrel/search?q=${encodeURIComponent(text)}`)).data;
    return [...new Set(results.map(({ type }: { type: string }) => type))];
  };
  expect(await found('librarian', name)).toEqual(['inventory_item', 'borrowing']);
  expect(await found('learner', name)).toEqual(['borrowing']);
  expect(await found('beadle', `${name} Juan Carlos`)).toEqual([]);
  expect(await found('adviser', name)).toEqual([]);
  const { title } = school.server.db.get<{ title: string }>('SELECT title FROM library_books') ?? {
    title: '',
  };
  expect(await found('adviser', title)).toEqual(['library']);
  expect(await found('parent', title)).toEqual([]);
});

it('finds a notice by its title, and what someone has paid for it by both names', async () => {
  const { name } = school.server.db.get<{ name: string }>(
    'SELECT l.list_name AS name FROM payments p JOIN learners l ON l.id = p.learner_id WHERE p.category_id = 1',
  ) ?? { name: '' };
  expect((await find('principal', 'pta')).titles).toEqual(['PTA contribution']);
  // The payer's name alone gives a single title, their own; what they paid comes up once a word of
  // the notice is added.
  expect((await find('principal', name)).titles).toEqual([name]);
  expect((await find('principal', `pta ${name}`)).titles).toEqual(['PTA contribution']);
});

it('finds names with accents without them', async () => {
  // Only the surname is written, so the text that is searched has to follow by itself.
  school.server.db.run("UPDATE teachers SET lastname = 'Peña' WHERE lastname = 'Reyes'");
  expect((await find('principal', 'pena')).titles).toContain('Peña, Maria Lourdes Salonga');
  expect(spelledAlike(['penna'], ['Peña'])).toEqual([{ query: 'peña', label: 'peña' }]);
});

it('offers the nearest known words for a misspelt one', async () => {
  expect((await find('principal', 'sampagita')).suggestions).toEqual([
    { query: 'sampaguita', label: 'sampaguita' },
  ]);
  // Of a text that somebody has pasted, the first words alone are looked at.
  const eight = Array(8).fill('sampaguita').join(' ');
  // The eight misspelt words are followed by 3,900 times four characters, 15,600 in all, and the
  // suggestion must hold the eight corrected words and nothing of the rest.
  const pasted = `${Array(8).fill('sampagita').join(' ')} ${'xyl '.repeat(3_900)}`;
  expect((await find('principal', pasted)).suggestions).toEqual([{ query: eight, label: eight }]);
  // Two swapped letters in a word of four are too far off, even beside a known word, whereas one
  // missing letter in "ryes" is near enough.
  expect(spelledAlike(['jaun', 'reyes'], ['Juan', 'Reyes'])).toEqual([]);
  expect(spelledAlike(['ryes'], ['Reyes', 'Cruz'])).toEqual([{ query: 'reyes', label: 'reyes' }]);
  expect(spelledAlike(['xylophone'], ['Reyes'])).toEqual([]);
});

it('finds those of a surname before the many who have it as their middle name', async () => {
  const { db } = school.server;
  db.run("UPDATE learners SET middlename = 'Zamora'");
  // The learner has to be on a class list, as the search joins those lists and would pass over
  // anybody else.
  db.run("UPDATE learners SET lastname = 'Zamora' WHERE id = (SELECT MAX(learner_id) FROM class_lists)");
  const { titles } = await find('principal', 'zamora');
  // More learners match than are shown. By name alone a Zamora would come late and could fall to
  // the cut, so ranking has to come before it.
  expect(titles).toHaveLength(12);
  expect(titles[0]).toMatch(/^Zamora, /);
});
