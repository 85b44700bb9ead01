/*
 * Follows the notifications about payments from the event that raises them to the one that settles
 * them. Each test opens its own test school, acts through the routes as several users, and reads
 * their unread notifications in between. Where the seeded news would get in the way, it is first
 * marked as read. What is checked is who is told, where the link leads, and that the news goes
 * away once the matter is settled or passes to someone else. The steps within a test build on each
 * other, so their order has to stay.
 */
import { expect, it } from 'vitest';
import type { PaymentsWorkspace } from '../../src/payments/records.ts';
import { portrait } from '../seed/portrait.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

it('tells those concerned of a contribution, a receipt and cash, each as long as it is theirs to see to', async () => {
  const school = openTestSchool();
  const [asTeacher, asAdviser, asParent, asTreasurer] = (await Promise.all(
    ['teacher', 'adviser', 'parent', 'treasurer'].map(school.signIn),
  )) as [Send, Send, Send, Send];
  // Empties the bells of what the school was seeded with, so the exact lists below hold nothing
  // but the news of this test.
  school.server.db.run('UPDATE notifications SET read_at = created_at');
  // Joins title and link, so that one comparison covers both the wording and the target.
  const bell = async (send: Send) => {
    const { items } = (await send('GET', '/notifications?status=unread')).data;
    return items.map(({ title, link }: { title: string; link: string }) => `${title} ${link}`);
  };
  const workspace = (await asTeacher('GET', '/payments')).data as PaymentsWorkspace;
  const section = workspace.creator_sections.find(({ name }) => name === 'Sampaguita')?.id ?? 0;
  // Finds a subject that this teacher has in the class; the row is spread into the notice below as
  // its subject_id.
  const load = school.server.db.get<{ subject_id: number }>(
    `SELECT subject_id FROM teaching_loads WHERE section_id = ?
     AND teacher_id = (SELECT teacher_id FROM users WHERE username = 'teacher')`,
    [section],
  );
  const notice = { title: 'Laboratory kit', category_type: 'classroom_project', amount: 20, ...load };
  const { ids } = (await asTeacher('POST', '/payments', { ...notice, section_ids: [section] })).data;
  expect(await bell(asAdviser)).toEqual([`Payment notice to approve /payments?notice=${ids[0]}`]);
  // The parent hears nothing while the notice waits for approval.
  expect(await bell(asParent)).toEqual([]);
  await asAdviser('POST', `/payments/${ids[0]}/review`, { decision: 'approve' });
  // The approval settles the matter, so the news leaves the adviser's bell without having been
  // opened.
  expect(await bell(asAdviser)).toEqual([]);
  expect(await bell(asParent)).toEqual([`School contribution /payments?notice=${ids[0]}`]);

  const { students } = (await asParent('GET', '/payments')).data as PaymentsWorkspace;
  const child = students.find(({ section_id }) => section_id === section);
  // The receipt carries a picture, so it is sent as a multipart form, with the line of the claim
  // spelled out in bracketed field names.
  const form = new FormData();
  const fields = {
    'lines[0][payment_category_id]': ids[0],
    'lines[0][student_id]': child?.id,
    'lines[0][amount]': '20',
    ...{ total_amount: '20', external_receipt_number: 'A-1', payment_date: '2026-10-05' },
    payment_method: 'cash',
  };
  for (const [name, value] of Object.entries(fields)) form.append(name, String(value));
  form.append('receipt_image', new File([portrait([0, 0, 0])], 'a.jpg', { type: 'image/jpeg' }));
  const claim = (await asParent('POST', '/payments/submissions', form)).data;
  const link = `/payments?submission=${claim.id}`;
  // The receipt goes to the adviser of the class, not to the teacher who asked for the
  // contribution.
  expect([await bell(asAdviser), await bell(asTeacher)]).toEqual([[`Receipt to review ${link}`], []]);
  await asAdviser('POST', `/payments/submissions/${claim.id}/review`, { decision: 'reject' });
  expect(await bell(asAdviser)).toEqual([]);
  // Looks at the first entry alone, since the parent's earlier news may still be unread behind it.
  expect((await bell(asParent))[0]).toBe(`Your receipt was rejected ${link}`);
  // With the receipt rejected the contribution is still open, so the adviser can take 15 of the 20
  // in cash.
  const { data: received } = await asAdviser('POST', `/payments/${ids[0]}/collections`, {
    ...{ student_id: child?.id, amount_paid: 15, payment_date: '2026-10-05', payment_method: 'cash' },
  });
  const receipt = `/payments?notice=${ids[0]}&payment=${received.id}`;
  expect((await bell(asParent))[0]).toBe(`Payment received ${receipt}`);

  // A second clean start: from here on the test follows cash on its way from a teacher to the
  // treasurer.
  school.server.db.run('UPDATE notifications SET read_at = created_at');
  const pta = workspace.categories.find(({ category_type }) => category_type === 'gpta');
  // This contribution is compared by household, not by learner: a child whose brother or sister
  // has paid is no candidate, as both share the household_key.
  const paid = new Set(pta?.collections?.map(({ household_key }) => household_key));
  const payer = workspace.parents.find(({ student_id }) =>
    workspace.students.some(({ id, household_key }) => id === student_id && !paid.has(household_key)),
  );
  const { data: cash } = await asTeacher('POST', `/payments/${pta?.id}/collections`, {
    ...{ student_id: payer?.student_id, parent_id: payer?.id, amount_paid: 250 },
    ...{ payment_date: '2026-10-05', payment_method: 'cash' },
  });
  // The teacher hands on the cash just collected, which puts it before the treasurer for review.
  const { data: remittance } = await asTeacher('POST', '/payments/remittances', {
    ...{ collection_ids: [cash.id], remittance_date: '2026-10-06', remittance_method: 'cash' },
  });
  const trail = `/payments?remittance=${remittance.id}`;
  expect(await bell(asTreasurer)).toEqual([`Cash to accept ${trail}`]);
  await asTreasurer('POST', `/payments/remittances/${remittance.id}/review`, { decision: 'reject' });
  // The rejection clears the treasurer's bell and tells the teacher, under the same link, that the
  // cash is back.
  expect([await bell(asTreasurer), await bell(asTeacher)]).toEqual([
    [],
    [`Your cash was returned to you ${trail}`],
  ]);

  const asPrincipal = await school.signIn('principal');
  // Lowers the amount from 250 to 200 while the teacher holds the cash again after the rejection.
  await asPrincipal('PUT', `/payments/collections/${cash.id}`, {
    ...{ amount_paid: 200, payment_date: '2026-10-05', payment_method: 'cash' },
  });
  const changed = `/payments?notice=${pta?.id}&payment=${cash.id}`;
  // Uses toContain because the news of the returned cash may still be unread beside this one.
  expect(await bell(asTeacher)).toContain(`Cash that you hold was changed ${changed}`);
  // The body is read from the table, as bell gives title and link only.
  const told = school.server.db.get<{ body: string }>(
    "SELECT body FROM notifications WHERE title = 'Cash that you hold was changed'",
  );
  const learner = workspace.students.find(({ id }) => id === payer?.student_id);
  // Given a string, toMatch looks for it anywhere in the body, so what follows PAY- is left open.
  expect(told?.body).toMatch(`${learner?.name} · PAY-`);
  school.server.close();
});

it('shows the treasurer the associations’ notices that wait, also of classes without an own child', async () => {
  const school = openTestSchool();
  // Turns a seeded notice into one that waits and is of the type 'glpta', which the treasurer is
  // expected to approve.
  school.server.db.run(
    "UPDATE payment_categories SET status = 'pending', category_type = 'glpta' WHERE id = 1",
  );
  // Adds one class other than Sampaguita to the notice, for the case that the title names.
  school.server.db.run(
    `INSERT INTO payment_category_sections SELECT 1, id FROM sections
     WHERE school_id = 1 AND school_year_id = 2 AND section_name <> 'Sampaguita' LIMIT 1`,
  );
  const asTreasurer = await school.signIn('treasurer');
  const { categories } = (await asTreasurer('GET', '/payments')).data as PaymentsWorkspace;
  expect(categories.find(({ id }) => id === 1)).toMatchObject({ can_approve: true });
  expect((await asTreasurer('POST', '/payments/1/review', { decision: 'approve' })).status).toBe(200);
  const asParent = await school.signIn('parent');
  // Sets the notice back to pending after the approval above, to see it from a parent's side.
  school.server.db.run("UPDATE payment_categories SET status = 'pending' WHERE id = 1");
  // With its payments archived as well, the waiting notice must not be listed for the parent.
  school.server.db.run('UPDATE payments SET archived_at = paid_on WHERE category_id = 1');
  const others = (await asParent('GET', '/payments')).data as PaymentsWorkspace;
  expect(others.categories.some(({ id }) => id === 1)).toBe(false);
  school.server.close();
});

// The parent reads nothing between the two months, so the first announcement is still unread when
// the second is due.
it('announces a monthly package also to who has yet to read of the last one', async () => {
  const school = openTestSchool();
  const { db, clock } = school.server;
  for (const month of ['2026-10', '2026-11']) {
    clock.set(`${month}-06T09:05:00+08:00`);
    const asPrincipal = await school.signIn('principal');
    // Two items in a package make one announcement, not two: after two months the count below is
    // 2, where one for each item would give 4.
    const items = ['Food', 'Water'].map((title) => ({ title, amount: 20 }));
    const fund = { package_title: 'Class fund', category_type: 'gpta', items, due_date: `${month}-10` };
    expect((await asPrincipal('POST', '/payments/packages', fund)).status).toBe(200);
  }
  // Both packages have the same title, so the count covers the two months together.
  const told = `SELECT COUNT(*) AS n FROM notifications n JOIN users u ON u.id = n.user_id
    WHERE u.username = 'parent' AND n.body = 'Class fund'`;
  expect(db.get(told)).toEqual({ n: 2 });
  school.server.close();
});

// The approvers have one piece of news for the whole package, and its link moves on to the first
// item that still waits.
it('keeps the news of a package with the approvers, the treasurer among them, until its last item is seen to', async () => {
  const school = openTestSchool();
  const [asTeacher, asTreasurer, asPrincipal] = (await Promise.all(
    ['teacher', 'treasurer', 'principal'].map(school.signIn),
  )) as [Send, Send, Send];
  school.server.db.run('UPDATE notifications SET read_at = created_at');
  const { creator_sections } = (await asTeacher('GET', '/payments')).data as PaymentsWorkspace;
  // Three items are sent in, so that the first, the last and the middle one can be settled in
  // turn.
  const { ids } = (
    await asTeacher('POST', '/payments/packages', {
      ...{ package_title: 'Moving up', category_type: 'glpta', section_ids: [creator_sections[0]?.id] },
      subject_id: school.server.db.get<{ subject_id: number }>(
        `SELECT subject_id FROM teaching_loads WHERE section_id = ?
         AND teacher_id = (SELECT teacher_id FROM users WHERE username = 'teacher')`,
        [creator_sections[0]?.id ?? 0],
      )?.subject_id,
      items: ['Stage', 'Programme', 'Sound'].map((title) => ({ title, amount: 20 })),
    })
  ).data;
  // Keeps only the news about approval, so that other unread entries do not disturb the
  // comparison.
  const toApprove = async (send: Send) => {
    const { items } = (await send('GET', '/notifications?status=unread')).data;
    return items
      .filter(({ title }: { title: string }) => title === 'Payment notice to approve')
      .map(({ link }: { link: string }) => link);
  };
  // Expects the same links for the treasurer and the principal. Called without an id it expects
  // both lists to be empty.
  const expectNewsOf = async (...waiting: number[]) => {
    const links = waiting.map((id) => `/payments?notice=${id}`);
    expect([await toApprove(asTreasurer), await toApprove(asPrincipal)]).toEqual([links, links]);
  };
  await expectNewsOf(ids[0]);
  await asTreasurer('POST', `/payments/${ids[0]}/review`, { decision: 'approve' });
  // One approver has dealt with the first item, and the link of both now leads to the second.
  await expectNewsOf(ids[1]);
  await asPrincipal('POST', `/payments/${ids[2]}/review`, { decision: 'approve' });
  // The third item is settled out of turn. The second still waits, so the link stays where it is.
  await expectNewsOf(ids[1]);
  // Withdrawing the last waiting item settles the package just as an approval would, and the news
  // goes.
  await asTeacher('DELETE', `/payments/${ids[1]}`);
  await expectNewsOf();
  school.server.close();
});

// Two cases in which the adviser cannot be the one to check the receipt, so the principal has to
// hear of it.
it.each(['has left the school', 'has sent it in as a parent'])(
  'tells the office of a receipt when the adviser of the class %s',
  async (what) => {
    const school = openTestSchool();
    // The case is told from the wording of the title, so a change to that text has to be made here
    // too.
    const isOfAdviser = what !== 'has left the school';
    const [asPrincipal, asAdviser] = [await school.signIn('principal'), await school.signIn('adviser')];
    // The adviser acts as a parent with the same account; the header on each request switches the
    // work mode.
    const asParent: Send = isOfAdviser
      ? (method, path, body) => asAdviser(method, path, body, { 'X-Nimbra-Work-Mode': 'parent' })
      : await school.signIn('parent');
    if (isOfAdviser) {
      // Makes the adviser the guardian of learner 1, so that there is a child to pay for.
      school.server.db.run(`INSERT INTO family_links (parent_id, learner_id, relationship)
      SELECT (SELECT parent_id FROM users WHERE username = 'adviser'), 1, 'guardian'`);
    }
    const { students, categories } = (await asParent('GET', '/payments')).data as PaymentsWorkspace;
    const notice = categories.find(({ title }) => title === 'School ID and lanyard');
    const paid = new Set(notice?.collections?.map(({ student_id }) => student_id));
    // Picks a child with no payment for this notice yet, so that the full 120 can be claimed.
    const child = students.find(({ id }) => !paid.has(id));
    const section = school.server.db.get<{ adviser_id: number }>(
      'SELECT adviser_id FROM sections WHERE id = ?',
      [child?.section_id ?? 0],
    );
    // Has to come after the child is chosen, as it is the adviser of that child's class who
    // leaves.
    if (!isOfAdviser) await asPrincipal('DELETE', `/tavrel/teachers/${section?.adviser_id}`);
    const form = new FormData();
    const fields = {
      'lines[0][payment_category_id]': notice?.id,
      'lines[0][student_id]': child?.id,
      'lines[0][amount]': '120',
      ...{ total_amount: '120', external_receipt_number: 'A-1', payment_date: '2026-10-05' },
      payment_method: 'cash',
    };
    for (const [name, value] of Object.entries(fields)) form.append(name, String(value));
    form.append('receipt_image', new File([portrait([0, 0, 0])], 'a.jpg', { type: 'image/jpeg' }));
    const { data: claim } = await asParent('POST', '/payments/submissions', form);
    const { items } = (await asPrincipal('GET', '/notifications?status=unread')).data;
    // The principal's bell was not emptied before, so the link is looked for among the other news.
    expect(items.map(({ link }: { link: string }) => link)).toContain(`/payments?submission=${claim.id}`);
    school.server.close();
  },
);

// The remittance is sent once, before the change of office. The news about it has to pass to the
// new treasurer without a second one.
it('tells a new treasurer of the cash that waits, and the former one no more', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  db.run('UPDATE notifications SET read_at = created_at');
  const [asPrincipal, asAdviser] = [await school.signIn('principal'), await school.signIn('adviser')];
  // Takes cash from the seeded payments that the adviser still holds, as that is what can be
  // handed on.
  const held = db.get<{ id: number }>(
    "SELECT p.id FROM payments p JOIN users u ON u.id = p.collected_by WHERE custody = 'teacher_held' AND username = 'adviser'",
  );
  const cash = { collection_ids: [held?.id], remittance_date: '2026-10-06', remittance_method: 'cash' };
  const { data: remittance } = await asAdviser('POST', '/payments/remittances', cash);
  // Signs the user in afresh and looks for the link of this remittance, whatever else is unread.
  const isTold = async (user: string) => {
    const { items } = (await (await school.signIn(user))('GET', '/notifications?status=unread')).data;
    return items.some(({ link }: { link: string }) => link === `/payments?remittance=${remittance.id}`);
  };
  expect([await isTold('treasurer'), await isTold('teacher')]).toEqual([true, false]);
  const account = db.get<{ teacher_id: number }>("SELECT teacher_id FROM users WHERE username = 'teacher'");
  db.run("DELETE FROM officers WHERE body = 'gpta_faculty'");
  // The spread adds the teacher_id of the account, which names the candidate for the seat.
  const seat = { type: 'gpta', position: 'treasurer', candidate_type: 'teacher', ...account };
  expect((await asPrincipal('POST', '/community/pta/officers', seat)).status).toBe(200);
  // The same two questions as before the election, with the answers swapped.
  expect([await isTold('treasurer'), await isTold('teacher')]).toEqual([false, true]);
  school.server.close();
});

// The office of treasurer falls vacant in two ways, and both must lead to the same news for the
// principal.
it.each(['was taken off', 'has died'])(
  'tells the head’s office of cash that waits once the treasurer %s, until there is another',
  async (why) => {
    const school = openTestSchool();
    const { db } = school.server;
    db.run("DELETE FROM officers WHERE body = 'gpta_faculty'");
    db.run('UPDATE notifications SET read_at = created_at');
    const [asPrincipal, asAdviser] = [await school.signIn('principal'), await school.signIn('adviser')];
    const bell = async (user: string) => {
      const { items } = (await (await school.signIn(user))('GET', '/notifications?status=unread')).data;
      return items.map(({ title, message }: { title: string; message: string }) => `${title}: ${message}`);
    };
    const held = db.get<{ id: number }>(
      "SELECT p.id FROM payments p JOIN users u ON u.id = p.collected_by WHERE custody = 'teacher_held' AND username = 'adviser'",
    );
    const treasurer = db.get<{ id: number }>(
      "SELECT parent_id AS id FROM users WHERE username = 'treasurer'",
    );
    // The seat is addressed by the position and the id of the parent who holds it.
    const seat = `/community/pta/officers/treasurer.${treasurer?.id}`;
    const cash = { collection_ids: [held?.id], remittance_date: '2026-10-06', remittance_method: 'cash' };
    await asAdviser('POST', '/payments/remittances', cash);
    // While there is a treasurer, the principal is not bothered with the cash.
    expect([await bell('principal'), (await bell('treasurer')).length]).toEqual([[], 1]);
    const child = db.get<{ id: number }>('SELECT learner_id AS id FROM family_links WHERE parent_id = ?', [
      treasurer?.id ?? 0,
    ]);
    const asRegistrar = await school.signIn('registrar');
    // Reads the badge in two places, with the parent in the family and with the child, as both
    // have to follow the office.
    const badges = async () => {
      const family = (await asRegistrar('GET', `/family-links/parents/${treasurer?.id}`)).data;
      const { pta_badges } = (await asRegistrar('GET', `/tavrel/students/${child?.id}`)).data;
      return [family.parents.find(({ id }: { id: number }) => id === treasurer?.id).pta_badges, pta_badges];
    };
    const office = [{ type: 'GPTA', position: 'Treasurer' }];
    expect(await badges()).toEqual([office, office]);
    const death = `/family-links/parents/${treasurer?.id}/status`;
    // A death is recorded by the superadmin on the parent; otherwise the principal takes the
    // treasurer off the seat. What follows is the same for both.
    const vacated =
      why === 'has died'
        ? await (await school.signIn('superadmin'))('PUT', death, { status: 'deceased' })
        : await asPrincipal('DELETE', seat);
    expect(vacated.status).toBe(200);
    const { officers } = (await asPrincipal('GET', '/community/pta')).data;
    expect(officers.map(({ position }: { position: string }) => position)).not.toContain('treasurer');
    expect(await badges()).toEqual([[], []]);
    // The news changes hands: the principal is told to choose a treasurer, and the former one has
    // nothing unread left.
    expect([await bell('principal'), await bell('treasurer')]).toEqual([
      [expect.stringMatching(/^Cash waits for a treasurer: REM-.*Choose one in “PTA Management”/)],
      [],
    ]);
    const account = db.get<{ teacher_id: number }>("SELECT teacher_id FROM users WHERE username = 'teacher'");
    const chosen = { type: 'gpta', position: 'treasurer', candidate_type: 'teacher', ...account };
    await asPrincipal('POST', '/community/pta/officers', chosen);
    // As soon as the seat is filled, the principal's news is gone and the new treasurer has the
    // cash to see to.
    expect([await bell('principal'), (await bell('teacher')).length]).toEqual([[], 1]);
    school.server.close();
  },
);

// The cash belongs to a notice of school year 1, for which someone else was treasurer. It is the
// present treasurer who is told and who decides.
it('leaves the cash of last year to the present treasurer, whom the news leads to that year', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  db.run('UPDATE notifications SET read_at = created_at');
  const held = db.get<{ id: number; category_id: number }>(
    "SELECT p.id, p.category_id FROM payments p JOIN users u ON u.id = p.collected_by WHERE custody = 'teacher_held' AND username = 'adviser'",
  );
  // Moves the notice of the held payment to school year 1, which makes its cash that of last year.
  db.run('UPDATE payment_categories SET school_year_id = 1 WHERE id = ?', [held?.category_id ?? 0]);
  // The treasurer of last year has the office no more.
  db.run("DELETE FROM officers WHERE school_year_id = 1 AND position = 'treasurer'");
  // Seats the parent as treasurer of school year 1, so that the test can tell the former treasurer
  // from the present one.
  db.run(`INSERT INTO officers (body, scope_id, school_year_id, position, person_id)
    SELECT 'gpta', 1, 1, 'treasurer', parent_id FROM users WHERE username = 'parent'`);
  const [asAdviser, asFormer, asTreasurer] = (await Promise.all(
    ['adviser', 'parent', 'treasurer'].map(school.signIn),
  )) as [Send, Send, Send];
  const cash = { collection_ids: [held?.id], remittance_date: '2026-10-06', remittance_method: 'cash' };
  const { data: remittance } = await asAdviser('POST', '/payments/remittances', cash);
  const told = async (send: Send) =>
    (await send('GET', '/notifications?status=unread')).data.items.map(({ link }: { link: string }) => link);
  // Unlike the links of the present year, this one also carries opens_year, so that it leads to
  // the year of the notice.
  const link = `/payments?remittance=${remittance.id}&opens_year=1`;
  expect([await told(asTreasurer), await told(asFormer)]).toEqual([[link], []]);
  const accept = { decision: 'approve' };
  const path = `/payments/remittances/${remittance.id}/review`;
  // Having been treasurer in the year of the notice gives no right to accept its cash now.
  expect((await asFormer('POST', path, accept)).status).toBe(403);
  // The remittance is listed under the year of its notice, and the present treasurer may review it
  // there.
  expect((await asTreasurer('GET', '/payments/remittances?school_year_id=1')).data).toMatchObject([
    { id: remittance.id, can_review: true },
  ]);
  expect((await asTreasurer('POST', path, accept)).status).toBe(200);
  // Acceptance clears the treasurer's bell and tells the adviser, whose link also has to open last
  // year.
  expect([await told(asTreasurer), await told(asAdviser)]).toEqual([[], [link]]);
  school.server.close();
});
