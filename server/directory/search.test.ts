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

it('finds for each reader only what opens to them', async () => {
  const addresses = { learner: 'students', teacher: 'teachers', section: 'sections' };
  for (const who of ['learner', 'parent', 'teacher', 'principal']) {
    const send = await school.signIn(who);
    const { results } = (await send('GET', '/tavrel/search?q=a')).data;
    const kinds = new Set(results.map(({ type }: { type: string }) => type));
    expect(kinds).toEqual(new Set(['section', 'learner', 'teacher']));
    for (const { type, id } of results as { type: keyof typeof addresses; id: number }[]) {
      const { status } = await send('GET', `/tavrel/${addresses[type]}/${id}`);
      expect([who, type, id, status]).toEqual([who, type, id, 200]);
    }
  }
});

it('finds names with accents without them', async () => {
  school.server.db.run("UPDATE teachers SET lastname = 'Peña' WHERE lastname = 'Reyes'");
  expect((await find('principal', 'pena')).titles).toContain('Peña, Maria Lourdes');
  expect(spelledAlike(['penna'], ['Peña'])).toEqual([{ query: 'peña', label: 'peña' }]);
});

it('offers the nearest known words for a misspelt one', async () => {
  expect((await find('principal', 'sampagita')).suggestions).toEqual([
    { query: 'sampaguita', label: 'sampaguita' },
  ]);
  expect(spelledAlike(['jaun', 'reyes'], ['Juan', 'Reyes'])).toEqual([]);
  expect(spelledAlike(['ryes'], ['Reyes', 'Cruz'])).toEqual([{ query: 'reyes', label: 'reyes' }]);
  expect(spelledAlike(['xylophone'], ['Reyes'])).toEqual([]);
});
