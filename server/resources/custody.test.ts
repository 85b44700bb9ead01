/*
 * Checks what a custodian may see and do with the requests and items of the kept place, what stays
 * closed, and who is told when custody ends or changes hands. The tests send requests to a test
 * school's server as signed-in accounts, and turn to its database for setup and lookups. In the
 * school's data the teacher keeps the Science Laboratory, where the Bunsen burner and the beakers
 * are, while the multimeter is out of the teacher's custody. Several tests place a request with
 * ask and then compare toldOf for the custodian and for the librarian, who is told where no
 * custodian answers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let learner: Send;
let librarian: Send;
/** She keeps the laboratory, and has no right to lend anything else. */
let teacher: Send;

// Every test gets a school of its own, so that counts of notices start from the same data and
// changes made straight in the database don't reach the next test.
beforeEach(async () => {
  school = openTestSchool();
  learner = await school.signIn('learner');
  librarian = await school.signIn('librarian');
  teacher = await school.signIn('teacher');
});
afterEach(() => school.server.close());

/**
 * Places a learner's request and gives its id. The options have to be fetched first: they hold the
 * item's id, the key of a schedule and the geofence, whose own coordinates are sent as the
 * learner's position. The name has to be the beginning of an option's label, or the lookup fails.
 */
async function ask(name: string): Promise<number> {
  const { items, schedules, geofence } = (await learner('GET', '/borrowing/self/options')).data;
  const { latitude, longitude } = geofence;
  const { request } = (
    await learner('POST', '/borrowing/self', {
      item_id: items.find(({ option_label }: { option_label: string }) => option_label.startsWith(name)).id,
      schedule_key: schedules[2].key,
      signatory_choice: 'both',
      purpose: 'Experiment',
      location: { latitude, longitude, accuracy_meters: 9, captured_at: '2026-10-06T01:05:00Z' },
    })
  ).data;
  return request.id;
}

/**
 * Counts new requests by the title of the notice, so reports of lost items don't add to it. It
 * looks at a single page of 100 notices.
 */
const toldOf = async (who: Send) =>
  (await who('GET', '/notifications?per_page=100')).data.items.filter(
    (notice: { title: string }) => notice.title === 'A learner asks for an item',
  ).length;
const idsOf = async (who: Send, path: string): Promise<number[]> =>
  (await who('GET', path)).data.items.map(({ id }: { id: number }) => id);

it('lets a custodian hand out what the own place has, from the request to the return', async () => {
  const id = await ask('Bunsen burner');
  // The item stands in the teacher's place, so the teacher is told and the librarian isn't.
  expect([await toldOf(teacher), await toldOf(librarian)]).toEqual([1, 0]);
  expect(await idsOf(teacher, '/borrowing/requests?approval_status=pending')).toContain(id);
  // The steps build on one another: the approval puts the request on the list of releases, and the
  // release makes it a loan that can be returned.
  await teacher('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  expect(await idsOf(teacher, '/borrowing/releases')).toContain(id);
  await teacher('POST', '/borrowing/releases/bulk', { ids: [id], action: 'release' });
  const { request } = (await teacher('POST', `/borrowing/returns/${id}`, {})).data;
  expect(request).toMatchObject({ return_status: 'returned', borrower_student_id: 1 });

  const [item] = request.items;
  expect((await teacher('GET', `/inventory/items/${item.inventory_item_id}`)).status).toBe(200);
  const { data } = await teacher('GET', '/inventory/people/student/1');
  // The borrower's page opens for the custodian in part: the loans come from a single place, and
  // the anecdotal records are left empty.
  const { borrowing, inventory_anecdotal_records } = data;
  expect(new Set(borrowing.map((one: { location_name: string }) => one.location_name)).size).toBe(1);
  expect(inventory_anecdotal_records).toEqual([]);
});

it('tells a custodian who has a thing of the own place that others have lent', async () => {
  const [item] = (await teacher('GET', '/inventory/items')).data.items;
  const { latitude, longitude } = (await learner('GET', '/borrowing/self/options')).data.geofence;
  // A learner without a borrowing request, so that nothing links the two before the loan below.
  const stranger = school.server.db.get<{ id: number }>(
    `SELECT e.learner_id AS id FROM stays_now e JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE g.level = 12 AND e.learner_id NOT IN (SELECT borrower_learner_id FROM borrowing_requests)`,
  );
  // A function, because the same page is asked for before and after the loan: 404 turns into 200.
  const open = async () => (await teacher('GET', `/inventory/people/student/${stranger?.id}`)).status;
  expect(await open()).toBe(404);
  // A direct loan, recorded by the librarian. That the custodian had no part in it makes no
  // difference to what the custodian may see.
  await librarian('POST', '/inventory/transactions', {
    ...{ item_id: item.id, transaction_type: 'borrow', borrower_type: 'student' },
    ...{ borrower_student_id: stranger?.id, location: { latitude, longitude, accuracy_meters: 9 } },
  });
  expect(await open()).toBe(200);
});

it('keeps everything else from a custodian', async () => {
  const id = await ask('Multimeter');
  // The reverse of the burner: the librarian is told and the teacher isn't.
  expect([await toldOf(teacher), await toldOf(librarian)]).toEqual([0, 1]);
  // Read as the librarian, since the teacher can't open this request; the paths below need its
  // ids.
  const { request } = (await librarian('GET', `/borrowing/requests/${id}`)).data;
  const item = request.items[0].inventory_item_id;
  expect(await idsOf(teacher, '/borrowing/requests?per_page=100')).not.toContain(id);
  // A bulk step doesn't fail on what is out of reach but leaves it out, so the list of processed
  // ids is what tells.
  const bulk = await teacher('POST', '/borrowing/requests/bulk', { ids: [id], action: 'approve' });
  expect(bulk.data.processed_ids).toEqual([]);
  // Approved first, so that the release below can't be held back for want of an approval; what
  // remains is the custody.
  await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  const release = await teacher('POST', '/borrowing/releases/bulk', { ids: [id], action: 'release' });
  expect(release.data.processed_ids).toEqual([]);

  // A 404 stands where a custodian may use the route but this record is out of reach, a 403 where
  // the route itself is closed to the role.
  const refused: [method: string, path: string, status: number][] = [
    ['POST', `/borrowing/releases/${id}`, 404],
    ['POST', `/borrowing/requests/${id}/review`, 404],
    ['GET', `/inventory/items/${item}`, 404],
    ['GET', `/borrowing/items/${request.items[0].id}`, 404],
    ['POST', '/inventory/items', 403],
    ['GET', '/inventory/dashboard', 403],
    ['GET', '/inventory/borrowers?source=transactions', 403],
    ['GET', '/inventory/transactions', 403],
    ['POST', '/inventory/transactions', 403],
    ['PUT', `/inventory/items/${item}`, 403],
    ['POST', '/library/books', 403],
    ['GET', '/library/reports/sf3', 403],
  ];
  for (const [method, path, status] of refused) {
    const body = method === 'GET' ? undefined : { action: 'approve' };
    // The path is compared along with the status, so that a failure names the route it is about.
    expect([path, (await teacher(method, path, body)).status]).toEqual([path, status]);
  }
  const kept = (await teacher('GET', '/inventory/items')).data.items;
  const places = new Set(kept.map(({ location_name }: { location_name: string }) => location_name));
  expect([...places]).toEqual(['Science Laboratory']);
  const { items, borrowing } = (await teacher('GET', '/inventory/analytics')).data;
  const whole = (await librarian('GET', '/inventory/analytics')).data;
  // Without this line the next one would also hold if the custodian got no items at all.
  expect(items.total).toBeGreaterThan(0);
  expect(items.total).toBeLessThan(whole.items.total);
  expect(borrowing.summary.pending).toBeLessThan(whole.borrowing.summary.pending);
});

it('shows a request to the teacher whom it names, and leaves it at that', async () => {
  const { db } = school.server;
  // Not in the teacher's custody, so that access can come from being named alone.
  const id = await ask('Multimeter');
  const adviser = await school.signIn('adviser');
  // The column holds the id of a teacher's record, not of an account, hence the way through users.
  const named = (username: string) =>
    db.run(
      `UPDATE borrowing_requests SET supervising_teacher_id = (SELECT teacher_id FROM users WHERE username = ?)
       WHERE id = ?`,
      [username, id],
    );
  const open = async (who: Send) => (await who('GET', `/borrowing/requests/${id}`)).status;
  named('teacher');
  expect([await open(teacher), await open(adviser)]).toEqual([200, 404]);
  // Being named opens the request for reading; the review still answers 404.
  expect((await teacher('POST', `/borrowing/requests/${id}/review`, { action: 'approve' })).status).toBe(404);
  // Access follows the column: the teacher loses it in the same step in which the adviser gains
  // it.
  named('adviser');
  expect([await open(teacher), await open(adviser)]).toEqual([404, 200]);
  // Even while named in a request, the adviser has no use of the list.
  expect((await adviser('GET', '/borrowing/requests')).status).toBe(403);
});

it('ends with the custody; then those who lend are told', async () => {
  school.server.db.run('UPDATE custodian_assignments SET is_active = 0');
  // The teacher's way to this list was the custody; the role by itself doesn't open it.
  expect((await teacher('GET', '/borrowing/requests')).status).toBe(403);
  const id = await ask('Bunsen burner');
  const principal = await school.signIn('principal');
  expect([await toldOf(teacher), await toldOf(librarian), await toldOf(principal)]).toEqual([0, 1, 1]);
  // Finds the principal's notice by its link, which carries the request's id.
  const unread = async () =>
    (await principal('GET', '/notifications')).data.items.some(
      (notice: { link: string; is_read: boolean }) =>
        notice.link === `/borrowing/requests?transaction=${id}` && !notice.is_read,
    );
  expect(await unread()).toBe(true);
  await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  // The librarian's decision settles the matter for the principal too, whose notice now counts as
  // read.
  expect(await unread()).toBe(false);
});

it('tells a custodian who is also a parent, and nobody who has left the school', async () => {
  const { db } = school.server;
  const adviser = await school.signIn('adviser');
  // Moves all assignments to the adviser, straight in the database.
  db.run("UPDATE custodian_assignments SET user_id = (SELECT id FROM users WHERE username = 'adviser')");
  await ask('Bunsen burner');
  expect([await toldOf(adviser), await toldOf(librarian)]).toEqual([1, 0]);
  const principal = await school.signIn('principal');
  const { teacher_id } = db.get<{ teacher_id: number }>(
    "SELECT teacher_id FROM users WHERE username = 'adviser'",
  ) as { teacher_id: number };
  // Reads the custodian's name in two places, the learner's options and the list of locations,
  // which have to agree.
  const keepers = async () => {
    const { items } = (await learner('GET', '/borrowing/self/options')).data;
    const places = (await principal('GET', '/inventory/locations')).data.items;
    const beakers = items.find(({ option_label }: { option_label: string }) => /^Beaker/.test(option_label));
    const laboratory = places.find(({ name }: { name: string }) => name === 'Science Laboratory');
    return [beakers.custodian_name, laboratory.custodian_name];
  };
  expect(await keepers()).toEqual(['Maria Lourdes S. Reyes', 'Maria Lourdes S. Reyes']);
  // The route takes the id of the teacher's record, not of the account. The assignments themselves
  // aren't touched here, yet nobody is named as custodian afterwards.
  await principal('DELETE', `/tavrel/teachers/${teacher_id}`);
  expect(await keepers()).toEqual([null, null]);
  await ask('Beaker set');
  // The burner was asked for before.
  expect([await toldOf(librarian), await toldOf(adviser)]).toEqual([2, 0]);
});

it('passes on what waits for a custodian who has left, from that day on', async () => {
  const { clock, db } = school.server;
  const { latitude, longitude } = (await learner('GET', '/borrowing/self/options')).data.geofence;
  // This item goes out and is reported lost, while the beakers are just asked for, so two kinds of
  // notice wait for the same custodian.
  const returned = await ask('Bunsen burner');
  await teacher('POST', `/borrowing/requests/${returned}/review`, { action: 'approve' });
  await teacher('POST', `/borrowing/releases/${returned}`, {});
  await learner('POST', `/borrowing/self/${returned}/return-request`, {
    condition: 'lost',
    location: { latitude, longitude, accuracy_meters: 9, captured_at: '2026-10-06T01:05:00Z' },
  });
  await ask('Beaker set');
  const principal = await school.signIn('principal');
  const account = db.get<{ id: number }>("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  // The resignation takes effect a day later, so until then the librarian has nothing waiting.
  const leaving = { employment_status: 'resigned', employment_status_date: '2026-10-07' };
  expect((await principal('PUT', `/tavrel/teachers/${account?.id}`, leaving)).status).toBe(200);
  const waiting = async (who: Send) =>
    (await who('GET', '/notifications')).data.items
      .map(({ title }: { title: string }) => title)
      .filter((title: string) => title.startsWith('A learner '));
  expect(await waiting(librarian)).toEqual([]);

  // 07:00 at +08:00 is still 23:00 of the day before in UTC, so this passes only if days are
  // counted in the school's own time.
  clock.set('2026-10-07T07:00:00+08:00');
  librarian = await school.signIn('librarian');
  const passedOn = ['A learner reports an item lost', 'A learner asks for an item'];
  expect(await waiting(librarian)).toEqual(passedOn);
  // Asked twice, because reading again mustn't add the same notices once more.
  expect(await waiting(librarian)).toEqual(passedOn);
});

it('passes on what waits for a custodian who has handed over', async () => {
  const adviser = await school.signIn('adviser');
  const { db } = school.server;
  await ask('Bunsen burner');
  const colleague = db.get<{ id: number }>("SELECT id FROM users WHERE username = 'adviser'");
  const { items } = (await librarian('GET', '/inventory/custodians')).data;
  const laboratory = items.find(
    ({ location_name }: { location_name: string }) => location_name === 'Science Laboratory',
  );
  // Ending the custody doesn't move the notice yet: the teacher still has it, and the librarian
  // isn't told.
  await librarian('POST', `/inventory/custodians/${laboratory.id}/end`);
  expect([await toldOf(librarian), await toldOf(teacher)]).toEqual([0, 1]);
  const { location_id, assignment_type } = laboratory;
  // The same place and type as the ended assignment, now with the adviser, to whom the notice goes
  // over.
  await librarian('POST', '/inventory/custodians', {
    ...{ location_id, assignment_type },
    user_ids: [colleague?.id],
  });
  expect([await toldOf(adviser), await toldOf(teacher)]).toEqual([1, 0]);
});

it('finds what waits at the desks without going through the settled requests of years', async () => {
  const { db } = school.server;
  // The spy lets the calls through, so the page works as usual while its SQL and values are
  // recorded.
  const asked = vi.spyOn(db, 'all');
  await librarian('GET', '/notifications');
  const statements = asked.mock.calls.filter(([sql]) => sql.includes('FROM borrowing_requests r JOIN users'));
  asked.mockRestore();
  // SQLite describes how it would run each recorded statement; the same values fit, as the
  // parameters are unchanged.
  const plans = statements.map(([sql, values]) =>
    db.all<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, values).map(({ detail }) => detail),
  );
  // Exactly two statements, in this order, each with its own index named in the plan. If a
  // condition were reworded so that its index no longer fits, the plan would name something else
  // and the test would fail.
  expect(plans).toEqual([
    expect.arrayContaining([expect.stringContaining('borrowing_requests_to_approve')]),
    expect.arrayContaining([expect.stringContaining('borrowing_requests_to_take_back')]),
  ]);
});
