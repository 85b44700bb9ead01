/*
 * Checks when a request for money is refused because a colleague already asks the same families
 * for the same thing. The adviser or principal first posts a notice or a package, then a second
 * request follows that resembles it in title, type or class. A refusal must name the earlier title
 * and, where it helps, what to leave out. Counting the stored notices before and after shows that
 * a refused request saved nothing.
 */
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
  // The ids come from the principal's workspace because it offers both classes; an unknown name
  // would give 0.
  const { creator_sections } = (await dataOf(principal('GET', '/payments'))) as PaymentsWorkspace;
  const idOf = (section: string) => creator_sections.find(({ name }) => name === section)?.id ?? 0;
  classes = { own: idOf('Sampaguita'), other: idOf('Rosal') };
});
afterEach(() => school.server.close());

const party = { title: 'Christmas party', category_type: 'hrpta', amount: 50, due_date: '2026-10-06' };
/**
 * The changes are spread last, so a test can replace a single field of the party, even its
 * sections.
 */
const ask = (send: Send, sections: number[], changes = {}) =>
  send('POST', '/payments', { ...party, section_ids: sections, ...changes });
const notices = () => school.server.db.all('SELECT id FROM payment_categories').length;

it('tells who asks a class for the same as a colleague, before a family would pay both', async () => {
  const { own, other } = classes;
  const { ids } = await dataOf(ask(adviser, [own]));
  const before = notices();
  // Capitals make no difference. One clashing class refuses the whole request, so Rosal gets no
  // notice either until it is asked alone.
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
  // The pattern leaves no room for advice to leave a class out, since Sampaguita is the only class
  // of this notice.
  expect(renamed.errors?.title).toEqual([expect.stringMatching(/already\. If this is something else/)]);
  // The office corrects the adviser's own notice.
  const corrected = { ...party, title: 'Christmas party!', section_ids: [own] };
  // A notice isn't compared with itself, or no correction that keeps its name could be saved.
  expect((await principal('PUT', `/payments/${ids[0]}`, corrected)).status).toBe(200);
});

// Party is due on 6 October and still blocks; moved to 5 October, it no longer does.
it.each([
  ['of another type', { category_type: 'classroom_project' }, ''],
  ['once the other was due', {}, "UPDATE payment_categories SET due_date = '2026-10-05'"],
  ['once the other is archived', {}, "UPDATE payment_categories SET status = 'archived'"],
])('asks a class for the same %s', async (_, changes, sql) => {
  await dataOf(ask(adviser, [classes.own]));
  // Asking twice oneself is allowed, as only a colleague's notice counts. The SQL below has no
  // condition because both of these notices would stand in the principal's way.
  expect((await ask(adviser, [classes.own])).status).toBe(200);
  if (sql) school.server.db.run(sql);
  expect((await ask(principal, [classes.own], changes)).status).toBe(200);
});

const yearEnd = (send: Send, sections: number[], changes = {}) => {
  const items = ['Christmas party', 'Diploma'].map((title) => ({ title, amount: 50 }));
  const { category_type, due_date } = party;
  const shared = { category_type, due_date, section_ids: sections };
  return send('POST', '/payments/packages', { package_title: 'Year end', ...shared, items, ...changes });
};

// The order of the two requests is swapped between the rows. A package can drop the item or the
// class, a single notice just the class, so the advice differs.
it.each([
  ['a package has it', ask, yearEnd, 'Christmas party', 'this item or Sampaguita'],
  ['a package has it already', yearEnd, ask, 'Year end — Christmas party', 'Sampaguita'],
])('knows the same when %s', async (_, first, second, title, leftOut) => {
  const { own, other } = classes;
  await dataOf(first(adviser, [own]));
  const before = notices();
  const refused = await second(principal, [own, other]);
  expect(refused.errors?.title).toEqual([
    expect.stringContaining(`A colleague asks for “${title}” already. Leave ${leftOut} out.`),
  ]);
  expect(notices()).toBe(before);
  expect((await second(principal, [other])).status).toBe(200);
});

it('knows an item of a package that gets the title of a single notice', async () => {
  await dataOf(ask(adviser, [classes.own]));
  const items = ['Gifts', 'Diploma'].map((title) => ({ title, amount: 50, subgroup_title: 'December' }));
  const { ids } = await dataOf(yearEnd(principal, [classes.own], { items }));
  // The full title joins package, subgroup and item with dashes. Without the first two, “Christmas
  // party” is left, which equals the single notice.
  const renamed = { ...party, title: 'Year end — December — Christmas party', section_ids: [classes.own] };
  const { errors } = await principal('PUT', `/payments/${ids[0]}`, renamed);
  expect(errors?.title).toEqual([expect.stringContaining('asks for “Christmas party” already')]);
});

it('compares the title of an item as it was typed, however often it names its package', async () => {
  const items = ['Class Fund — Paint', 'Diploma'].map((title) => ({ title, amount: 50 }));
  const fund = await dataOf(yearEnd(adviser, [classes.own], { package_title: 'Fund', items }));
  // The stored title is “Fund — Class Fund — Paint”. Cutting “Fund — ” out wherever it occurs
  // would leave “Class Paint” and refuse this request wrongly; cut once at the front, it leaves
  // “Class Fund — Paint”, which the next title matches despite its colon.
  expect((await ask(principal, [classes.own], { title: 'Class Paint' })).status).toBe(200);
  expect((await ask(principal, [classes.own], { title: 'Class Fund: Paint' })).status).toBe(422);
  // What two ask for already can still be corrected.
  school.server.db.run(
    "UPDATE payment_categories SET title = 'Class Fund — Paint' WHERE title = 'Class Paint'",
  );
  // The title is the one already stored; just the amount and the due date change, so the duplicate
  // made above doesn't block it.
  const corrected = { title: 'Fund — Class Fund — Paint', amount: 40, due_date: '2026-10-20' };
  const changes = { ...party, ...corrected, section_ids: [classes.own] };
  expect((await adviser('PUT', `/payments/${fund.ids[0]}`, changes)).status).toBe(200);
});

// Both items have the same names here, so the package title alone tells them apart.
it('takes items of the same name in two packages for two things', async () => {
  await dataOf(yearEnd(adviser, [classes.own]));
  const second = await yearEnd(principal, [classes.own], { package_title: 'Moving up' });
  expect(second.status).toBe(200);
});

// An empty list of sections asks the whole school, so the message has no class to leave out.
it('knows what the whole school is asked for', async () => {
  const fund = { title: 'Gate', category_type: 'gpta' };
  await dataOf(ask(principal, [], fund));
  const { errors } = await ask(await school.signIn('treasurer'), [], fund);
  expect(errors?.title).toEqual([
    'A colleague asks for “Gate” already. If this is something else, give it another title.',
  ]);
});
