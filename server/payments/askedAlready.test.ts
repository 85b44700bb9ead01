import { afterEach, beforeEach, expect, it } from 'vitest';
import type { PaymentsWorkspace } from '../../src/payments/records.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let adviser: Send;
let principal: Send;
let classes: { own: number; other: number };
beforeEach(async () => {
  school = openTestSchool();
  adviser = await school.signIn('adviser');
  principal = await school.signIn('principal');
  const { creator_sections } = (await dataOf(principal('GET', '/payments'))) as PaymentsWorkspace;
  const idOf = (section: string) => creator_sections.find(({ name }) => name === section)?.id ?? 0;
  classes = { own: idOf('Sampaguita'), other: idOf('Rosal') };
});
afterEach(() => school.server.close());

const party = { title: 'Christmas party', category_type: 'hrpta', amount: 50, due_date: '2026-10-06' };
const ask = (send: Send, sections: number[], changes = {}) =>
  send('POST', '/payments', { ...party, section_ids: sections, ...changes });
const notices = () => school.server.db.all('SELECT id FROM payment_categories').length;

it('tells who asks a class for the same as a colleague, before a family would pay both', async () => {
  const { own, other } = classes;
  const { ids } = await dataOf(ask(adviser, [own]));
  const before = notices();
  const refused = await ask(principal, [own, other], { title: 'CHRISTMAS PARTY' });
  expect(refused.errors).toEqual({
    title: [
      'A colleague asks for “Christmas party” already. Leave Sampaguita out. If this is something else, give it another title.',
    ],
  });
  expect(notices()).toBe(before);
  expect((await ask(principal, [other])).status).toBe(200);
  const gifts = await dataOf(ask(principal, [own], { title: 'Christmas gifts' }));
  const renamed = await principal('PUT', `/payments/${gifts.ids[0]}`, { ...party, section_ids: [own] });
  expect(renamed.errors?.title).toEqual([expect.stringMatching(/already\. If this is something else/)]);
  // The office corrects the adviser's own notice.
  const corrected = { ...party, title: 'Christmas party!', section_ids: [own] };
  expect((await principal('PUT', `/payments/${ids[0]}`, corrected)).status).toBe(200);
});

it.each([
  ['of another type', { category_type: 'classroom_project' }, ''],
  ['once the other was due', {}, "UPDATE payment_categories SET due_date = '2026-10-05'"],
  ['once the other is archived', {}, "UPDATE payment_categories SET status = 'archived'"],
])('asks a class for the same %s', async (_, changes, sql) => {
  await dataOf(ask(adviser, [classes.own]));
  expect((await ask(adviser, [classes.own])).status).toBe(200);
  if (sql) school.server.db.run(sql);
  expect((await ask(principal, [classes.own], changes)).status).toBe(200);
});

it('knows what the whole school is asked for', async () => {
  const fund = { title: 'Gate', category_type: 'gpta' };
  await dataOf(ask(principal, [], fund));
  const { errors } = await ask(await school.signIn('treasurer'), [], fund);
  expect(errors?.title).toEqual([
    'A colleague asks for “Gate” already. If this is something else, give it another title.',
  ]);
});
