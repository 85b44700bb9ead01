import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';
import { spelledAlike } from './search.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

async function find(who: string, text: string) {
  const send = await school.signIn(who);
  const { results, suggestions } = (await send('GET', `/tavrel/search?q=${encodeURIComponent(text)}`)).data;
  return { titles: results.map(({ title }: { title: string }) => title), suggestions };
}

it('finds people by any of their names and learners by their number, each within reach', async () => {
  expect((await find('adviser', 'juan dela cruz')).titles).toEqual(['Dela Cruz, Juan Carlos']);
  expect((await find('principal', 'reyes maria')).titles).toContain('Reyes, Maria Lourdes');
  const { lrn } = school.server.db.get<{ lrn: string }>(
    "SELECT lrn FROM learners WHERE lastname = 'Dela Cruz' AND firstname = 'Juan Carlos'",
  ) ?? { lrn: '' };
  expect((await find('principal', lrn)).titles).toEqual(['Dela Cruz, Juan Carlos']);
  expect((await find('parent', lrn)).titles).toEqual(['Dela Cruz, Juan Carlos']);
  expect((await find('beadle', lrn)).titles).toEqual([]);
});

it('offers the nearest known words for a misspelt one', async () => {
  expect((await find('principal', 'sampagita')).suggestions).toEqual([
    { query: 'sampaguita', label: 'sampaguita' },
  ]);
  expect(spelledAlike(['jaun', 'reyes'], ['Juan', 'Reyes'])).toEqual([]);
  expect(spelledAlike(['ryes'], ['Reyes', 'Cruz'])).toEqual([{ query: 'reyes', label: 'reyes' }]);
  expect(spelledAlike(['xylophone'], ['Reyes'])).toEqual([]);
});
