/*
 * Drives the clinic's routes from request to stored row, as a nurse, an adviser and a superadmin
 * would use them. Most tests share one school and its signed-in users, so rows written by one are
 * still there for the next. They therefore compare with what they read beforehand, or delete a
 * learner's services first. The test that moves the clock opens a school of its own.
 */
import { afterAll, expect, test } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { directoryPersonName } from '../../src/app/personNames.ts';
import { entryText } from '../../src/health/records.ts';
import { openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
afterAll(() => school.server.close());
const nurse = await school.signIn('nurse');
const adviser = await school.signIn('adviser');

// Stock is checked through a chain of movements: 0, then 10.1 in, 2 out and 8.1 expired, which
// ends at 0 again. Refused and repeated requests in between must leave no trace in it.
test('the stock follows from what comes in and goes out, and never falls below zero', async () => {
  const medicine = { medicine_name: 'Mefenamic acid', unit: 'tablet', reorder_level: 5, stock_quantity: 99 };
  const { id, ...added } = (await nurse('POST', '/health/medicines', medicine)).data;
  // The 99 sent along is ignored: a new medicine starts empty, and stock arises from transactions.
  expect(added).toMatchObject({ stock_quantity: 0 });
  const corrected = await nurse('PUT', `/health/medicines/${id}`, { ...added, reorder_level: 8 });
  expect(corrected.data).toMatchObject({ reorder_level: 8 });
  const [learner] = (await nurse('GET', '/health/medicines')).data.students;
  // An empty key sends no Idempotency-Key header, so such a call counts as a new movement each
  // time.
  const move = (transaction_type: string, quantity: number, student_id: number | null = null, key = '') =>
    nurse(
      'POST',
      '/health/medicine-transactions',
      { medicine_id: id, transaction_type, quantity, student_id, transaction_at: '2026-10-06' },
      key ? { 'Idempotency-Key': key } : {},
    );
  expect((await move('stock_in', 10.1)).data.stock_quantity).toBe(10.1);
  // Dispensing needs a learner, though stock is at hand.
  expect(await move('dispensed', 1)).toMatchObject({
    status: 422,
    errors: { student_id: [expect.any(String)] },
  });
  // With 10.1 in stock, 10.2 is refused as a whole, not cut down to what is left.
  expect(await move('dispensed', 10.2, learner.id)).toMatchObject({
    status: 422,
    errors: { quantity: [expect.any(String)] },
  });
  // The reply was lost, and the nurse presses again.
  for (const _ of ['first', 'again']) {
    // Both replies show 10.1 − 2 = 8.1. Were the key not honoured, the second would show 6.1.
    expect((await move('dispensed', 2, learner.id, 'one-press')).data.stock_quantity).toBe(8.1);
  }
  expect((await move('expired', 8.1)).data.stock_quantity).toBe(0);
  const { transactions } = (await nurse('GET', '/health/medicines')).data;
  // The three movements carry the same day, yet the latest entered comes first. A stored repeat
  // would show up here as a second dispensed row.
  expect(transactions.slice(0, 3)).toMatchObject([
    { transaction_type: 'expired', student_id: null },
    { transaction_type: 'dispensed', student_id: learner.id, recorded_by: 'Cherry D. Gatchalian' },
    { transaction_type: 'stock_in' },
  ]);
  // Two learners may differ by the middle name alone.
  expect(directoryPersonName(transactions[1])).toBe(learner.name);
  const { medicines } = (await nurse('GET', `/health/students/${learner.id}`)).data;
  const given = { medicine_name: 'Mefenamic acid', quantity: 2, unit: 'tablet' };
  const byNurse = { ...given, recorded_by: 'Cherry D. Gatchalian' };
  expect(medicines).toContainEqual(expect.objectContaining(byNurse));
  // The adviser reads the same entry, but not who recorded it.
  const seenByAdviser = (await adviser('GET', `/health/students/${learner.id}`)).data.medicines;
  expect(seenByAdviser).toContainEqual(expect.objectContaining({ ...given, recorded_by: null }));

  // The same entry serves for its syrup now, and then for a stronger one.
  for (const medicine_name of ['Mefenamic syrup', 'Mefenamic syrup forte']) {
    await nurse('PUT', `/health/medicines/${id}`, { ...added, medicine_name, unit: 'bottle' });
  }
  // Past entries keep the name and unit under which the medicine was given, so renaming the tablet
  // to a bottle of syrup leaves both lists equal to those read before.
  expect((await nurse('GET', `/health/students/${learner.id}`)).data.medicines).toEqual(medicines);
  expect((await nurse('GET', '/health/medicines')).data.transactions).toEqual(transactions);
});

test('what was entered for the wrong learner comes back to the stock, and that learner’s history says so', async () => {
  const stock = async () => (await nurse('GET', '/health/medicines')).data;
  const history = async () => (await adviser('GET', '/health/students/1')).data.medicines;
  const [{ id, stock_quantity }] = (await stock()).medicines;
  const before = await history();
  // The same learner and quantity go out and come back: a stock_in that names a learner is a
  // return, unlike the plain delivery without one.
  const entry = { medicine_id: id, quantity: 3, student_id: 1, transaction_at: '2026-10-06' };
  for (const kind of [
    { transaction_type: 'dispensed', dosage_instructions: 'After lunch' },
    { transaction_type: 'stock_in' },
  ]) {
    await nurse('POST', '/health/medicine-transactions', { ...entry, ...kind });
  }
  // The return is added on top as an entry of its own; the dispensing stays below it with its
  // instructions, and older entries are unchanged.
  expect(await history()).toEqual([
    expect.objectContaining({ quantity: 3, dosage_instructions: 'Returned to the clinic’s stock' }),
    expect.objectContaining({ quantity: 3, dosage_instructions: 'After lunch' }),
    ...before,
  ]);
  // Three out and three back leave the quantity as it was.
  expect((await stock()).medicines[0]).toMatchObject({ id, stock_quantity });
  // Pressed for the next name on the list, or with another number than before.
  const again = await nurse('POST', '/health/medicine-transactions', {
    ...entry,
    transaction_type: 'stock_in',
  });
  // After the return of all 3, a second one is refused, and the history stays at two entries more
  // than before.
  expect(again.status).toBe(422);
  expect(await history()).toHaveLength(before.length + 2);
});

test('learners get medicine in summer classes too, on record with the year before', async () => {
  // A separate school keeps the moved clock away from the other tests.
  const { server, signIn } = openTestSchool();
  server.clock.set('2027-04-20T09:00:00+08:00');
  const clinic = await signIn('nurse');
  const dispense = async (transaction_at: string, year: number) =>
    (
      await clinic('POST', `/health/medicine-transactions?school_year_id=${year}`, {
        medicine_id: 1,
        transaction_type: 'dispensed',
        quantity: 1,
        student_id: 1,
        transaction_at,
      })
    ).status;
  // April 20, 2027 belongs to year 2, the last to have begun by then. For the same reason year 1
  // is refused for that day, and year 2 for May 20, 2026, which comes before its start.
  expect(await dispense('2027-04-20', 2)).toBe(200);
  expect(await dispense('2027-04-20', 1)).toBe(422);
  expect(await dispense('2026-05-20', 2)).toBe(422);
  server.close();
});

test('a class gets its service; what is unchanged keeps its date', async () => {
  const first = (await adviser('GET', '/health/services')).data;
  const { selected_section_id: section_id, sections } = first;
  expect(sections.map(({ name }: { name: string }) => name)).toEqual(['Sampaguita']);
  const category = { name: 'Hearing test', code: 'HEAR', audience_type: 'grade', result_mode: 'finding' };
  // A category meant for one grade is refused until it says which grade.
  expect((await nurse('POST', '/health/services/categories', category)).status).toBe(422);
  const added = await nurse('POST', '/health/services/categories', { ...category, grade_level: 7 });
  const category_id = added.data.id;
  const path = `/health/services?section_id=${section_id}&category_id=${category_id}`;
  const { students, selected_category_id } = (await adviser('GET', path)).data;
  expect(selected_category_id).toBe(category_id);
  const [one, other] = students;
  // Spreading more last lets a caller replace a field, as is done below with another class's
  // section_id.
  const save = (service_date: string, results: Record<number, string>, more = {}) =>
    adviser('POST', '/health/services/records', {
      section_id,
      category_id,
      service_date,
      records: Object.entries(results).map(([student_id, result]) => ({ student_id, result, findings: '' })),
      ...more,
    });
  await save('2026-10-01', { [one.id]: 'completed', [other.id]: 'declined' });
  // One of the two results is unchanged, so it isn't counted and keeps October 1; the other goes
  // from declined to completed and takes October 5.
  expect((await save('2026-10-05', { [one.id]: 'completed', [other.id]: 'completed' })).data).toEqual({
    saved: 1,
  });
  const dateOf = async (learner: number) =>
    (await nurse('GET', `/health/students/${learner}`)).data.services.find(
      ({ category_name }: { category_name: string }) => category_name === 'Hearing test',
    ).service_date;
  expect([await dateOf(one.id), await dateOf(other.id)]).toEqual(['2026-10-01', '2026-10-05']);

  const elsewhere = (await nurse('GET', '/health/services')).data.sections.find(
    ({ grade_level }: { grade_level: number }) => grade_level === 8,
  );
  // The list is empty, so the 404 comes from the class alone: it isn't the adviser's.
  expect((await save('2026-10-05', {}, { section_id: elsewhere.id })).status).toBe(404);
  expect((await save('2026-10-07', { [one.id]: 'completed' })).status).toBe(422);
  const eighth = `/health/services?section_id=${elsewhere.id}&category_id=${category_id}`;
  // A service for grade 7 lists nobody in a class of grade 8, even for the nurse.
  expect((await nurse('GET', eighth)).data.students).toEqual([]);
  // What was found can still be corrected once the service is for another grade.
  await nurse('PUT', `/health/services/categories/${category_id}`, { ...category, grade_level: 8 });
  const left = (await adviser('GET', path)).data.students;
  expect(left.map(({ id }: { id: number }) => id)).toEqual([one.id, other.id]);
  expect((await save('2026-10-05', { [one.id]: 'declined' })).data).toEqual({ saved: 1 });
});

// A remark added to a completed service leaves its date alone, while a finding takes the day on
// which it was described. Both count as saved.
test.each([
  ['completed', 'Fever in the night', '2026-10-01'],
  ['with_findings', 'Two teeth to be filled', '2026-10-05'],
])('%s, with "%s" added on another day, is of %s', async (result, findings, date) => {
  const { students, selected_section_id: section_id } = (await adviser('GET', '/health/services')).data;
  const student_id = students[1].id;
  const save = (service_date: string, findings: string) => {
    const records = [{ student_id, result, findings }];
    return adviser('POST', '/health/services/records', { section_id, category_id: 1, service_date, records });
  };
  // The rows of the table use the same learner, and the services read back at the end must hold
  // just the one saved here.
  school.server.db.run('DELETE FROM health_services WHERE learner_id = ?', [student_id]);
  await save('2026-10-01', '');
  expect((await save('2026-10-05', findings)).data).toEqual({ saved: 1 });
  const [service] = (await nurse('GET', `/health/students/${student_id}`)).data.services;
  expect(service).toMatchObject({ findings, service_date: date });
});

// A slip put back on the day it was made restores the earlier date: September 14, even after two
// slips. Put back a day later, the result counts as new and is dated October 6.
test.each([
  ['completed', ['declined'], '2026-10-05', '2026-09-14'],
  ['completed', ['declined', 'not_completed'], '2026-10-05', '2026-09-14'],
  ['no_findings', ['with_findings'], '2026-10-05', '2026-09-14'],
  // It may be the next round.
  ['completed', ['declined'], '2026-10-06', '2026-10-06'],
])('%s, changed to %j on October 5 and put back on %s, is of %s', async (result, slips, day, date) => {
  const { students, selected_section_id: section_id } = (await adviser('GET', '/health/services')).data;
  const student_id = students[2].id;
  const save = async (service_date: string, result: string) => {
    const records = [{ student_id, result, findings: '' }];
    const list = { section_id, category_id: 1, service_date, records };
    expect((await adviser('POST', '/health/services/records', list)).data).toEqual({ saved: 1 });
  };
  school.server.db.run('DELETE FROM health_services WHERE learner_id = ?', [student_id]);
  await save('2026-09-14', result);
  // Each save waits for the one before it, since the outcome depends on their order.
  for (const slip of slips) await save('2026-10-05', slip);
  await save(day, result);
  const [service] = (await nurse('GET', `/health/students/${student_id}`)).data.services;
  expect(service).toMatchObject({ result, service_date: date });
});

test('what was recorded of a service archived since can be corrected, and nothing added', async () => {
  const { students, selected_section_id: section_id } = (await adviser('GET', '/health/services')).data;
  const category = { name: 'Deworming', code: 'DEW', audience_type: 'all', result_mode: 'completion' };
  const category_id = (await nurse('POST', '/health/services/categories', category)).data.id;
  const save = (student: { id: number }, result: string) =>
    adviser('POST', '/health/services/records', {
      section_id,
      category_id,
      service_date: '2026-10-05',
      records: [{ student_id: student.id, result }],
    });
  const offered = async (send: typeof nurse) =>
    (await send('GET', '/health/services')).data.categories.find(
      ({ id }: { id: number }) => id === category_id,
    );
  // This record is what keeps the category on offer once it is archived; when it is deleted at the
  // end, the category disappears from the list.
  await save(students[0], 'declined');
  await nurse('DELETE', `/health/services/categories/${category_id}`);

  expect(await offered(nurse)).toMatchObject({ name: 'Deworming (archived)', is_archived: true });
  const path = `/health/services?section_id=${section_id}&category_id=${category_id}`;
  // An array here must match in length too, so the learner with a record is the only one listed.
  expect((await adviser('GET', path)).data.students).toMatchObject([{ id: students[0].id }]);
  expect((await save(students[0], 'completed')).data).toEqual({ saved: 1 });
  expect((await save(students[1], 'completed')).status).toBe(422);
  school.server.db.run('DELETE FROM health_services WHERE category_id = ?', [category_id]);
  expect(await offered(nurse)).toBeUndefined();
});

test('services are recorded only on a day of the chosen school year', async () => {
  const mayRecord = async (year: number) =>
    (await nurse('GET', `/health/services?school_year_id=${year}`)).data.can_record;
  expect([await mayRecord(1), await mayRecord(2)]).toEqual([false, true]);
});

test('each school has its own settings', async () => {
  const office = await school.signIn('superadmin');
  const settings = {
    show_blood_pressure: true,
    show_vision: false,
    show_general_remarks: true,
    height_input_unit: 'm',
    height_remark_options: 'Tall\n\nStunted',
    weight_remark_options: '',
  };
  // The school in the address decides, not the one in the body. The blank line between the height
  // remarks comes back as it was sent.
  expect((await office('PUT', '/health/settings?school_id=2', { ...settings, school_id: 1 })).data).toEqual(
    settings,
  );
  expect((await office('GET', '/health/settings?school_id=2')).data.settings).toEqual(settings);
  expect((await nurse('GET', '/health/settings')).data.settings.height_input_unit).toBe('cm');
});

test("a colleague's finding is not overwritten unseen", async () => {
  const { students, selected_section_id: section_id } = (await adviser('GET', '/health/services')).data;
  const [{ id: student_id, service }] = students;
  // Each save tells the server which entry its user had on screen; by default that is the one read
  // at the start.
  const save = (user: typeof nurse, findings: string, shown = service) =>
    user(
      'POST',
      '/health/services/records',
      {
        section_id,
        category_id: 2,
        service_date: '2026-10-06',
        records: [{ student_id, result: 'with_findings', findings }],
      },
      formerValues({ [student_id]: shown && entryText(shown) }),
    );
  expect((await save(nurse, 'One tooth to be filled')).status).toBe(200);
  // The adviser still refers to the entry from before the nurse's save, hence the conflict. Naming
  // the nurse's finding as the one seen lets the same text through.
  expect((await save(adviser, 'Toothache')).status).toBe(409);
  const now = { result: 'with_findings', findings: 'One tooth to be filled' } as const;
  expect((await save(adviser, 'Toothache', now)).status).toBe(200);
});
