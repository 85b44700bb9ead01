/*
 * Runs the payments part of the school server through its HTTP paths, as the demo school's users,
 * and checks both the answers and what is stored. A test signs in by username and gets a `send`
 * function bound to that user. It posts payments, claims, remittances or notices with it and then
 * reads `/payments` again to see the effect. The variable `school` is shared by the helpers and
 * tests and is replaced before each test, so nothing carries over. Where the routes can't produce
 * a situation, a test writes to the database directly. Amounts are whole centavos there and pesos
 * in the routes: 25000 in a row is 250 in an answer.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import type {
  PaymentNotice,
  PaymentsWorkspace,
  ReceiptClaim,
  Remittance,
} from '../../src/payments/records.ts';
import { portrait } from '../seed/portrait.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

/**
 * Helpers and tests read this variable when they run, not when they are defined. A value taken
 * from it outside a test would be undefined, because `beforeEach` hasn't assigned it yet.
 */
let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * Reads the workspace anew at each call, so a test that changes something has to call it again: an
 * object kept from before still shows the old figures. The status isn't looked at. A refused
 * request therefore shows up only later, when a test reads a field of the result.
 */
const workspaceFor = async (send: Send): Promise<PaymentsWorkspace> => (await send('GET', '/payments')).data;
/**
 * Takes the first notice of that title. The cast hides the undefined of a failed search, so a
 * wrong title fails at the first property read from the result. Only `categories` is used, which
 * is why some tests pass an object that holds nothing else.
 */
const noticeIn = ({ categories }: PaymentsWorkspace, title: string) =>
  categories.find((notice) => notice.title === title) as PaymentNotice;

/**
 * Signs the user in again and fetches a new workspace at each call. Two calls around a change in
 * the database can therefore be compared as before and after.
 */
async function noticesFor(user: string) {
  const workspace = await workspaceFor(await school.signIn(user));
  return {
    workspace,
    id: noticeIn(workspace, 'School ID and lanyard'),
    pta: noticeIn(workspace, 'PTA contribution'),
  };
}

/**
 * The body of a cash payment. The 120 pesos are the full price of the ID and lanyard, but only a
 * part of the 250 of the PTA contribution. `more` is spread last, so it can replace a default as
 * well as add a field such as `parent_id`.
 */
const paid = (learner: number, more = {}) => ({
  student_id: learner,
  amount_paid: 120,
  payment_date: '2026-10-05',
  payment_method: 'cash',
  ...more,
});

/** A learner of the adviser's class who still owes everything. */
async function unpaidLearner(send: Send, title: string) {
  // Sees only what the user behind `send` sees, so the learner found is one whom that user has in
  // the workspace.
  const { students, categories, parents } = await workspaceFor(send);
  const notice = categories.find((found) => found.title === title) as PaymentNotice;
  // Learner ids and household keys share one set. They can't be confused, as ids are numbers and
  // keys are strings such as 'family:1'.
  const payers = new Set(
    notice.collections?.flatMap(({ student_id, household_key }) => [student_id, household_key]),
  );
  // The household has to be free of payments too. With a contribution that is asked once of a
  // family, a learner without a payment of their own may owe nothing because a sibling has paid. A
  // learner without a household key is passed over, since that can't be checked.
  const learner = students.find(
    ({ id, household_key }) => !payers.has(id) && household_key && !payers.has(household_key),
  );
  // Stops here with a plain message, so that a change in the demo data doesn't surface as a
  // puzzling failure further on in a test.
  if (!learner) throw new Error('Everyone has paid.');
  // The parent is the first one listed for the learner, or undefined where none is listed. The PTA
  // contribution needs this id: a payment for it without `parent_id` is refused.
  return { notice, learner, parent: parents.find(({ student_id }) => student_id === learner.id)?.id };
}

it('takes no payment of ten years ago, and corrects the amount of one on record', async () => {
  const { db } = school.server;
  const send = await school.signIn('adviser');
  const { notice, learner, parent } = await unpaidLearner(send, 'PTA contribution');
  // Only the date differs between the two calls, so the refusal of the first can only come from
  // the date. It has to leave no payment behind, as the second is for the same learner and notice.
  const pay = (payment_date: string) =>
    send('POST', `/payments/${notice.id}/collections`, paid(learner.id, { payment_date, parent_id: parent }));
  expect((await pay('2016-10-05')).errors).toHaveProperty('payment_date');
  const { id } = (await pay('2026-10-05')).data;
  // The date is moved back in the database because the route has just refused to take it.
  db.run("UPDATE payments SET paid_on = '2016-10-05' WHERE id = ?", [id]);
  // Sends the stored date again unless told otherwise. An old date that stays as it is must not
  // stand in the way of correcting the amount, while a change by a single day, to the 6th, is
  // checked like a new date and refused.
  const correct = (changes: object) =>
    send('PUT', `/payments/collections/${id}`, paid(learner.id, { payment_date: '2016-10-05', ...changes }));
  expect((await correct({ amount_paid: 100 })).status).toBe(200);
  expect((await correct({ payment_date: '2016-10-06' })).errors).toHaveProperty('payment_date');
});

it('tells a family what it owes: for each child, or once for all', async () => {
  const { id, pta, workspace } = await noticesFor('parent');
  // The ID is asked for each child: three balances, of which two are settled and one is the full
  // 120. The PTA contribution is asked once for the family, so it has a single balance for the
  // same three children.
  expect(id.my_balances?.map(({ balance }) => balance).sort()).toEqual([0, 0, 120]);
  expect(pta.my_balances).toHaveLength(1);
  expect(workspace.students).toHaveLength(3);
  // Gathers the payments of all notices that belong to a learner outside the family's own list. An
  // empty result shows that a parent is sent no other family's payments. Notices without
  // `collections` count as having none.
  const strangers = workspace.categories
    .flatMap(({ collections = [] }) => collections)
    .filter(({ student_id }) => !workspace.students.some((learner) => learner.id === student_id));
  expect(strangers).toEqual([]);
});

it('counts a contribution of the family that was paid with a sibling of another class', async () => {
  const { db } = school.server;
  const before = (await noticesFor('adviser')).pta;
  // Selects the learners linked to the same parent as the account whose username fills the one
  // placeholder. It is used in both statements below, so each has to pass that username.
  const siblings =
    '(SELECT learner_id FROM family_links WHERE parent_id = (SELECT parent_id FROM users WHERE username = ?))';
  // Removes what any child of the family has paid. The adviser's count falls by exactly one, since
  // this notice counts families and not children.
  db.run(`DELETE FROM payments WHERE category_id = 1 AND learner_id IN ${siblings}`, ['parent']);
  const unpaid = (await noticesFor('adviser')).pta;
  expect(unpaid.collected_count).toBe((before.collected_count ?? 0) - 1);
  // The aggregate makes the SELECT give one row, so one payment is entered, with the sibling of
  // the highest id. It is 25000 centavos, the whole 250 pesos. The adviser's count has to come
  // back to where it was, and the account 'learner' has to see a balance of 0.
  db.run(
    `INSERT INTO payments (category_id, learner_id, amount, paid_on) SELECT 1, MAX(learner_id), 25000, '2026-10-05' FROM ${siblings}`,
    ['parent'],
  );
  expect((await noticesFor('adviser')).pta.collected_count).toBe(before.collected_count);
  expect((await noticesFor('learner')).pta.my_balances).toMatchObject([{ balance: 0 }]);
});

it('owes a family nothing for which a teacher holds the cash, until that is taken back', async () => {
  const { db } = school.server;
  // `Promise.all` keeps the order of the usernames, so each sender lands in the variable of its
  // user. The cast tells TypeScript that there are exactly four. `signIn` is handed over by itself
  // here, so it must work without `this`.
  const [asAdviser, asParent, asLearner, asPrincipal] = (await Promise.all(
    ['adviser', 'parent', 'learner', 'principal'].map(school.signIn),
  )) as [Send, Send, Send, Send];
  const siblings = `(SELECT learner_id FROM family_links
    WHERE parent_id = (SELECT parent_id FROM users WHERE username = 'parent'))`;
  db.run(`DELETE FROM payments WHERE category_id = 1 AND learner_id IN ${siblings}`);
  const child =
    db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id ?? 0;
  const { parents } = await workspaceFor(asAdviser);
  const parent_id = parents.find(({ student_id }) => student_id === child)?.id;
  // Reads three figures at once: the family's balance, the balance that counts official money
  // only, and what the learner's own profile calls outstanding. The last includes other notices,
  // so the test compares it with its first value instead of a fixed number.
  const owed = async () => {
    const { categories } = (await asParent('GET', '/payments?summary=1')).data as PaymentsWorkspace;
    const { payment_profile } = (await asLearner('GET', '/tavrel/profile')).data;
    const [start] = categories.find(({ id }) => id === 1)?.my_balances ?? [];
    return [start?.balance, start?.official_balance, payment_profile.outstanding_balance];
  };
  // The share of the 'gpta' category in the learner's profile, as the given reader sees it. The
  // same child gives different figures to different readers: with 250 in the teacher's hands, the
  // parent is shown 100 percent and the adviser 0.
  const shareIn = async (send: Send) =>
    (await send('GET', `/tavrel/students/${child}`)).data.payment_profile.categories.find(
      ({ category }: { category: string }) => category === 'gpta',
    ).percentage;
  // Only the profile's figure is kept from the first reading. The second reading then shows that
  // asking changes nothing, and that both balances start at the full 250.
  const [, , before] = await owed();
  expect(await owed()).toEqual([250, 250, before]);
  const pay = async (amount_paid: number) =>
    (await asAdviser('POST', '/payments/1/collections', paid(child, { parent_id, amount_paid }))).data.id;
  await pay(100);
  // The 100 lowers what the family still owes to 150, and the profile by the same 100. The
  // official balance stays at 250, because the teacher holds the cash.
  expect(await owed()).toEqual([150, 250, before - 100]);
  const rest = await pay(150);
  expect(await owed()).toEqual([0, 250, before - 250]);
  // The staff count what is official.
  expect([await shareIn(asParent), await shareIn(asAdviser)]).toEqual([100, 0]);
  const cash = `/payments/collections/${rest}`;
  // The second payment is first corrected from 150 to 50 and then taken back. Only the 100 is
  // left, so the balance is 250 - 100 = 150 again. The 50 must leave no trace in it.
  expect((await asPrincipal('PUT', cash, paid(child, { amount_paid: 50 }))).status).toBe(200);
  expect((await asPrincipal('DELETE', cash)).status).toBe(200);
  expect(await owed()).toEqual([150, 250, before - 100]);

  // Each says for which of the children it was paid.
  const { spoken_name } = (await workspaceFor(asParent)).students.find(({ id }) => id === child) ?? {};
  const { items } = (await asParent('GET', '/notifications')).data;
  const about = `${spoken_name} · PTA contribution`;
  // The newest notification comes first: taken back, corrected, then the payments of 150 and 100.
  // Only four are compared, so notifications from before don't matter. Each begins with the
  // child's spoken name, as the parent has several children.
  expect(items.slice(0, 4).map(({ message }: { message: string }) => message)).toEqual([
    expect.stringMatching(new RegExp(`^${about}, PAY-.* It no longer counts as received\\.$`)),
    expect.stringMatching(new RegExp(`^${about}, PAY-.* corrected to ₱50\\.00$`)),
    `${about}: ₱150.00`,
    `${about}: ₱100.00`,
  ]);
});

it('tells the start page of each class what the register says of that class', async () => {
  const { db } = school.server;
  const asPrincipal = await school.signIn('principal');
  const summary = async (section = '') =>
    (await asPrincipal('GET', `/payments?summary=1${section}`)).data.categories as PaymentNotice[];
  // Some have paid elsewhere, and one who paid has left.
  db.run('UPDATE payments SET section_id = (SELECT MIN(section_id) FROM payments) WHERE id % 9 = 0');
  // The learner who is made to leave is one who has paid for notice 2. Without a payment, the
  // departure would test only the number of learners and not the money.
  const paid = db.get<{ id: number }>('SELECT MAX(learner_id) AS id FROM payments WHERE category_id = 2');
  db.run("UPDATE enrollments SET exit_type = 'dropped_out', exit_date = '2026-09-01' WHERE learner_id = ?", [
    paid?.id ?? 0,
  ]);
  // Collects the share paid in each class for each notice. More than five different shares prove
  // that the classes differ, so the comparison can't succeed merely because all classes have the
  // same figures. A class that expects nothing and has nothing gives NaN, which a Set keeps just
  // once.
  const rates = new Set<number>();
  for (const notice of await summary()) {
    expect(notice.section_totals?.length).toBeGreaterThan(5);
    // Takes `section_id` out and keeps the other figures as they come. Each of them has to appear
    // with the same value when the summary is asked for that class alone, so a new figure in
    // `section_totals` is compared here without a change to the test.
    for (const { section_id, ...totals } of notice.section_totals ?? []) {
      const narrowed = (await summary(`&section_id=${section_id}`)).find(({ id }) => id === notice.id);
      expect(narrowed).toMatchObject(totals);
      rates.add(Number(totals.collected_total) / Number(totals.expected_total));
    }
  }
  expect(rates.size).toBeGreaterThan(5);
  const narrowed = (await asPrincipal('GET', '/payments?section_id=12')).data as PaymentsWorkspace;
  // Choosing a class narrows what is shown, but `sections` still lists the others, so that the
  // reader can pick another one.
  expect(narrowed.shown_section_ids).toEqual([12]);
  expect(narrowed.sections.length).toBeGreaterThan(5);
});

it('counts a learner who has paid and changes class in the new class alone', async () => {
  const { db } = school.server;
  const asPrincipal = await school.signIn('principal');
  // Adds up the classes' shares and puts the sum beside the total of the whole notice. If a
  // payment were counted in two classes the sum would be larger than the whole, and if it were
  // counted in none, smaller.
  const totals = async () => {
    const { categories } = (await asPrincipal('GET', '/payments?summary=1')).data as PaymentsWorkspace;
    const notice = noticeIn({ categories } as PaymentsWorkspace, 'School ID and lanyard');
    const sum = notice.section_totals?.reduce(
      (total, { collected_total }) => total + Number(collected_total),
      0,
    );
    return { sum, whole: notice.collected_total };
  };
  const before = await totals();
  expect(before.sum).toBe(before.whole);
  // Moves the enrolment and leaves the payment row as it is, so the payment may still name the
  // class where it was made. The condition `s.id <> enrollments.section_id` makes sure that the
  // class really changes. Both figures have to stay as they were.
  db.run(
    `UPDATE enrollments SET section_id = (SELECT MAX(s.id) FROM sections s
       WHERE s.school_id = 1 AND s.school_year_id = 2 AND s.is_active = 1 AND s.id <> enrollments.section_id)
     WHERE school_year_id = 2 AND learner_id = (SELECT MIN(learner_id) FROM payments WHERE category_id = 2)`,
  );
  expect(await totals()).toEqual(before);
});

it('shows what is not yet approved to the staff only, and nothing to those without payments', async () => {
  // Makes the notice unapproved and raises it to 900000 centavos, that is 9,000 pesos. A family
  // that has paid 250 must still see 250 expected and a balance of 0, and not 8,750 left to pay.
  school.server.db.run("UPDATE payment_categories SET status = 'pending', amount = 900000 WHERE id = 1");
  // Who has paid before it was corrected keeps the receipt in sight, and owes no more until that is approved.
  const { pta } = await noticesFor('parent');
  expect(pta).toMatchObject({ expected_total: 250, my_balances: [{ amount_paid: 250, balance: 0 }] });
  // With its payments archived, nothing is left that ties the family to the unapproved notice. It
  // vanishes from the parent's list, where one notice remains, while the principal still has both.
  school.server.db.run('UPDATE payments SET archived_at = paid_on WHERE category_id = 1');
  expect((await noticesFor('parent')).workspace.categories).toHaveLength(1);
  expect((await noticesFor('principal')).workspace.categories).toHaveLength(2);
  const asLibrarian = await school.signIn('librarian');
  expect((await asLibrarian('GET', '/payments')).status).toBe(403);
  // The summary answers with an empty list where the full workspace answers 403. A page that shows
  // the summary to everyone on the staff therefore needs no special case for this account.
  expect((await asLibrarian('GET', '/payments?summary=1')).data.categories).toEqual([]);
});

it('receives a payment once, whoever records it a second time', async () => {
  const asAdviser = await school.signIn('adviser');
  const { notice, learner } = await unpaidLearner(asAdviser, 'School ID and lanyard');
  const path = `/payments/${notice.id}/collections`;
  // The key marks a repeated press of the same button. The second request with it gets the first
  // answer back and records nothing more. The principal's request below carries no key, so it is
  // judged as a new payment and refused, since the 120 are already paid.
  const key = { 'Idempotency-Key': 'press-1' };
  const first = await asAdviser('POST', path, paid(learner.id), key);
  expect(first.data).toMatchObject({ payment_status: 'official_paid', amount: 120 });
  expect((await asAdviser('POST', path, paid(learner.id), key)).data).toEqual(first.data);
  const refused = await (await school.signIn('principal'))('POST', path, paid(learner.id));
  expect([refused.status, refused.message]).toEqual([422, expect.stringContaining('already paid in full')]);
  expect((await asAdviser('POST', path, paid(learner.id, { amount_paid: '0.001' }))).status).toBe(422);
  expect((await (await school.signIn('parent'))('POST', path, paid(learner.id))).status).toBe(403);
});

it('counts cash of the association as paid only when its treasurer has it', async () => {
  const asAdviser = await school.signIn('adviser');
  const asTreasurer = await school.signIn('treasurer');
  const { notice, learner, parent } = await unpaidLearner(asAdviser, 'PTA contribution');
  const body = paid(learner.id, { amount_paid: 250 });
  const path = `/payments/${notice.id}/collections`;
  // Leaves out `parent_id` on purpose. The refusal has to tell the teacher where the family link
  // is made, so the wording is checked and not only the status.
  const { errors } = await asAdviser('POST', path, body);
  expect(errors?.parent_id?.[0]).toMatch(/“My profile”, under “Family tree”, and the adviser approves/);
  // The same body with a parent is accepted, and the whole 250 is paid. Yet the state is
  // 'pending_remittance', because the money still lies with the teacher.
  const held = (await asAdviser('POST', path, { ...body, parent_id: parent })).data;
  expect(held).toMatchObject({ payment_status: 'pending_remittance', custody_status: 'teacher_held' });

  const remittance = {
    collection_ids: [held.id],
    remittance_date: '2026-10-06',
    remittance_method: 'cash',
  };
  // A teacher other than the one who collected the cash can't hand it over. This is tried first,
  // while the payment isn't part of any remittance, so that this can't be the reason for the
  // refusal.
  const asTeacher = await school.signIn('teacher');
  expect((await asTeacher('POST', '/payments/remittances', remittance)).status).toBe(422);
  const key = { 'Idempotency-Key': 'press-1' };
  const sent = (await asAdviser('POST', '/payments/remittances', remittance, key)).data;
  expect(sent.total_amount).toBe(250);
  // Without the key this is a new remittance of cash that is already in one, and is refused. With
  // it, the request would have been taken for a repeat.
  expect((await asAdviser('POST', '/payments/remittances', remittance)).status).toBe(422);
  const review = `/payments/remittances/${sent.id}/review`;
  expect((await asAdviser('POST', review, { decision: 'approve' })).status).toBe(403);

  await asTreasurer('POST', review, { decision: 'reject' });
  // The same press again, in a tab that never had an answer to the first.
  const again = (await asAdviser('POST', '/payments/remittances', remittance, key)).data;
  await asTreasurer('POST', `/payments/remittances/${again.id}/review`, { decision: 'approve' });
  // The payment can be official only if the repeated press, after the rejection, gave a remittance
  // that was still open to a decision. Getting the rejected one back under the same key would
  // leave the cash with the teacher for good.
  const stored = noticeIn(await workspaceFor(asAdviser), 'PTA contribution').collections;
  expect(stored?.find(({ id }) => id === held.id)).toMatchObject({ payment_status: 'official_paid' });
});

it('leaves cash paid that the treasurer has accepted, whatever is sent about it later', async () => {
  const asAdviser = await school.signIn('adviser');
  const asTreasurer = await school.signIn('treasurer');
  const { notice, learner, parent } = await unpaidLearner(asAdviser, 'PTA contribution');
  const cash = paid(learner.id, { amount_paid: 250, parent_id: parent });
  const { data: held } = await asAdviser('POST', `/payments/${notice.id}/collections`, cash);
  const { data: sent } = await asAdviser('POST', '/payments/remittances', {
    collection_ids: [held.id],
    remittance_date: '2026-10-06',
    remittance_method: 'cash',
  });
  const review = async (decision: string) =>
    (await asTreasurer('POST', `/payments/remittances/${sent.id}/review`, { decision })).status;
  // The elements of an array are awaited from left to right, so the approval comes first and the
  // rejection second. The later decision is refused with 422, and the payment has to stay
  // official.
  expect([await review('approve'), await review('reject')]).toEqual([200, 422]);
  const { collections } = noticeIn(await workspaceFor(asAdviser), 'PTA contribution');
  expect(collections?.find(({ id }) => id === held.id)).toMatchObject({ payment_status: 'official_paid' });
});

const photo = () => new File([portrait([0, 0, 0])], 'receipt.jpg', { type: 'image/jpeg' });

/**
 * Builds the form of a receipt claim with field names like `lines[0][student_id]`. The total is
 * given separately from the lines so that a test can make them disagree. The receipt number is
 * 'A-17' in all of them: two claims from here stand for the same paper unless a test replaces the
 * number. `append` adds to a name, so a replacement needs `set`.
 */
function claimOf(lines: [notice: number, learner: number, amount: string][], total: string, image?: File) {
  const form = new FormData();
  for (const [index, [notice, learner, amount]] of lines.entries()) {
    form.append(`lines[${index}][payment_category_id]`, String(notice));
    form.append(`lines[${index}][student_id]`, String(learner));
    form.append(`lines[${index}][amount]`, amount);
  }
  const fields = { total_amount: total, external_receipt_number: 'A-17', payment_date: '2026-10-05' };
  for (const [name, value] of Object.entries({ ...fields, payment_method: 'cash' })) form.append(name, value);
  if (image) form.append('receipt_image', image);
  return form;
}

it('takes a receipt with a photo from a family, and counts it once it is approved', async () => {
  const asParent = await school.signIn('parent');
  const { students, categories } = await workspaceFor(asParent);
  const notice = categories.find(({ title }) => title === 'School ID and lanyard') as PaymentNotice;
  // The one child of the three for whom the ID isn't paid. It is found through the absence of a
  // payment, so a claim of 120 fits what is owed.
  const owing = students.find(({ id }) => !notice.collections?.some((payment) => payment.student_id === id));
  const lines: [number, number, string][] = [[notice.id, owing?.id ?? 0, '120.00']];
  const post = (form: FormData) => asParent('POST', '/payments/submissions', form);
  // Four claims are refused, each for one reason: no photo, a total of 120.50 over lines of
  // 120.00, a file that holds HTML although its name and type say JPEG, and a learner who isn't of
  // the family. Otherwise each matches the claim that is accepted after them.
  expect((await post(claimOf(lines, '120.00'))).errors).toHaveProperty('receipt_image');
  expect((await post(claimOf(lines, '120.50', photo()))).status).toBe(422);
  const page = new File(['<html><script>alert(1)</script>'], 'receipt.jpg', { type: 'image/jpeg' });
  expect((await post(claimOf(lines, '120.00', page))).status).toBe(422);
  expect((await post(claimOf([[notice.id, 1_000, '120.00']], '120.00', photo()))).status).toBe(422);

  const claim = (await post(claimOf(lines, '120.00', photo()))).data;
  expect(claim).toMatchObject({ status: 'pending', total_amount: 120, has_evidence: true });
  const asPrincipal = await school.signIn('principal');
  const review = `/payments/submissions/${claim.id}/review`;
  // The family can't approve its own claim. Of the principal's two approvals the second is
  // refused, so one claim can't be counted twice.
  expect((await asParent('POST', review, { decision: 'approve' })).status).toBe(403);
  expect((await asPrincipal('POST', review, { decision: 'approve' })).data.status).toBe('verified');
  expect((await asPrincipal('POST', review, { decision: 'approve' })).status).toBe(422);
  const after = noticeIn(await workspaceFor(asParent), 'School ID and lanyard');
  expect(after.my_balances?.every(({ balance }) => balance === 0)).toBe(true);

  // `school.send` is used here without a sign-in: whoever has the number of a receipt can look it
  // up. That is why the end of the test checks what the answer leaves out.
  const receipt = await school.send('GET', `/payments/receipts/${claim.system_receipt_number}`);
  // Who has approved it needn't have had the money.
  const known = { amount: 120, status: 'verified', received_by: null };
  expect(receipt.data).toMatchObject({ ...known, lines: [{ amount: 120 }] });
  const payment = noticeIn(await workspaceFor(asParent), 'School ID and lanyard').collections?.find(
    ({ submission_id }) => submission_id === claim.id,
  );
  const paid = await school.send('GET', `/payments/receipts/${payment?.receipt}`);
  expect(paid.data).toMatchObject({ amount: 120, received_by: null });
  const [decided] = (await asParent('GET', '/payments/submissions')).data as ReceiptClaim[];
  // The name of the approver appears in two places, as `reviewed_by` of the claim and as
  // `collector` of the payment. The receipt itself must still give null for `received_by`.
  expect(decided).toMatchObject({ id: claim.id, reviewed_by: payment?.collector });
  // Searches the whole answer as text, so a name or a number of twelve digits beginning with 1082
  // would be found in whatever field it turned up.
  expect(JSON.stringify(receipt)).not.toMatch(/Dela Cruz|1082\d{8}/);
});

it('tells the reviewer, not the family, that a paper receipt is on record already', async () => {
  const asParent = await school.signIn('parent');
  const { students, categories } = await workspaceFor(asParent);
  const notice = noticeIn({ categories } as PaymentsWorkspace, 'School ID and lanyard');
  const owing = students.find(({ id }) => !notice.collections?.some((payment) => payment.student_id === id));
  // Sends 60, half of the price, so that two claims and even a later payment can be tried for the
  // same child. The paper number is the same each time.
  const send = async () =>
    (
      await asParent(
        'POST',
        '/payments/submissions',
        claimOf([[notice.id, owing?.id ?? 0, '60']], '60', photo()),
      )
    ).data;
  const asPrincipal = await school.signIn('principal');
  // Lists the risk of each claim as the given reader gets it, in the order of the answer. It is
  // undefined where no analysis is sent along, as for a parent or for a claim that has been
  // rejected.
  const risks = async (reader: Send) =>
    ((await reader('GET', '/payments/submissions')).data as ReceiptClaim[]).map(
      ({ receipt_analysis }) => receipt_analysis?.risk,
    );
  const first = await send();
  expect(await risks(asPrincipal)).toEqual(['low']);
  await send();
  // The second claim changes the mark of the first as well: both bear the same number, learner and
  // notice, and neither is known to be the right one. The analysis must therefore be worked out
  // when the list is read, or be renewed for the older claim.
  expect(await risks(asPrincipal)).toEqual(['high', 'high']);
  expect(await risks(asParent)).toEqual([undefined, undefined]);
  expect((await asPrincipal('DELETE', `/payments/${notice.id}`)).message).toMatch(/waits for its review/);
  // Sent again after a rejection, it is the only one.
  await asPrincipal('POST', `/payments/submissions/${first.id}/review`, { decision: 'reject' });
  expect(await risks(asPrincipal)).toEqual(['low', undefined]);
  // Each class has a receipt book of its own: what was entered by hand counts for the same learner alone.
  const asAdviser = await school.signIn('adviser');
  const collect = async (learner?: number) => {
    // Writes the number as 'A17', while the claims say 'A-17'. The two have to be taken for the
    // same number, as the last comparison shows.
    const cash = paid(learner ?? 0, { amount_paid: 60, receipt_number: 'A17' });
    expect((await asAdviser('POST', `/payments/${notice.id}/collections`, cash)).status).toBe(200);
  };
  // The same number for another learner leaves the claim at 'low'. Only the payment for the
  // claim's own child, entered next, raises it to 'high'.
  await collect((await unpaidLearner(asAdviser, notice.title ?? '')).learner.id);
  expect(await risks(asPrincipal)).toEqual(['low', undefined]);
  await collect(owing?.id);
  expect(await risks(asPrincipal)).toEqual(['high', undefined]);
  // Nobody is said to have received that money.
  const { data } = await school.send('GET', `/payments/receipts/${first.system_receipt_number}`);
  expect(data).toMatchObject({ status: 'rejected', received_by: null });
});

it('compares a family’s receipt with what was entered by hand for another of its children', async () => {
  const [asAdviser, asParent] = [await school.signIn('adviser'), await school.signIn('parent')];
  const { students, categories } = await workspaceFor(asParent);
  const pta = noticeIn({ categories } as PaymentsWorkspace, 'PTA contribution');
  // Clears the notice of payments, so that the family owes the full 250 and both amounts of 120
  // fit into it: 240 in all.
  school.server.db.run('DELETE FROM payments WHERE category_id = ?', [pta.id]);
  const { parents } = await workspaceFor(asAdviser);
  // Picks the child whom the adviser can see, together with its parent, because the adviser can
  // record a payment only for such a learner. The claim is then sent for another child of the
  // family.
  const here = parents.find(({ student_id }) => students.some(({ id }) => id === student_id));
  const sibling = students.find(({ id }) => id !== here?.student_id);
  const cash = paid(here?.student_id ?? 0, { parent_id: here?.id, receipt_number: 'a 17' });
  expect((await asAdviser('POST', `/payments/${pta.id}/collections`, cash)).status).toBe(200);
  const claim = claimOf([[pta.id, sibling?.id ?? 0, '120']], '120', photo());
  expect((await asParent('POST', '/payments/submissions', claim)).status).toBe(200);
  const asPrincipal = await school.signIn('principal');
  const [sent] = (await asPrincipal('GET', '/payments/submissions')).data as ReceiptClaim[];
  // The learners differ and the number is written 'a 17' in one place and 'A-17' in the other, but
  // the contribution is the family's. Both entries are for the same debt, so the claim is marked
  // 'high'.
  expect(sent?.receipt_analysis?.risk).toBe('high');
});

it('approves only what the approver has seen', async () => {
  const asTeacher = await school.signIn('teacher');
  const { creator_sections } = await workspaceFor(asTeacher);
  const section = creator_sections.find(({ name }) => name === 'Sampaguita')?.id ?? 0;
  // The subject has to be one that this teacher teaches in that class, so it is read from the
  // teaching loads and not written into the test.
  const load = school.server.db.get<{ subject_id: number }>(
    `SELECT subject_id FROM teaching_loads WHERE section_id = ?
     AND teacher_id = (SELECT teacher_id FROM users WHERE username = 'teacher')`,
    [section],
  );
  const notice = {
    title: 'Laboratory kit',
    category_type: 'classroom_project',
    amount: 20,
    section_ids: [section],
    subject_id: load?.subject_id,
  };
  expect((await asTeacher('POST', '/payments', notice)).data.is_pending).toBe(true);
  const seenBy = async (send: Send) => noticeIn(await workspaceFor(send), notice.title);
  const asPrincipal = await school.signIn('principal');
  const { id, version, status } = await seenBy(asPrincipal);
  expect(status).toBe('pending');
  const path = `/payments/${id}`;
  // Changes the amount from 20 to 200 after the principal has read the notice. Approving with the
  // version from before gives 409, since the principal has seen only the 20. Reading again gives a
  // version that holds the 200, and the approval goes through.
  await asTeacher('PUT', path, { ...notice, amount: 200 });
  const approve = (seen?: string) =>
    asPrincipal('POST', `${path}/review`, { decision: 'approve', version: seen });
  expect((await approve(version)).status).toBe(409);
  expect((await approve((await seenBy(asPrincipal)).version)).status).toBe(200);

  // A page that is open since yesterday takes nothing back; the same change sent twice is one.
  const shown = formerValues(notice);
  const put = async (send: Send, changes: object) =>
    (await send('PUT', path, { ...notice, ...changes }, shown)).status;
  // The request carries the amount 20, but so does `shown`, so it isn't a change and the stored
  // 200 stays. Only the description is written.
  expect(await put(asPrincipal, { description: 'For Science' })).toBe(200);
  expect(await seenBy(asTeacher)).toMatchObject({ amount: 200, description: 'For Science' });
  // Here 30 differs from the 20 shown, and the stored 200 does too: two people have changed the
  // same field, which is a conflict. In the next request the teacher asks for 200, which is stored
  // already, so there is nothing to disagree about.
  expect(await put(asPrincipal, { amount: 30 })).toBe(409);
  expect(await put(asTeacher, { amount: 200 })).toBe(200);

  await asTeacher('PUT', path, { ...notice, amount: 200, description: 'For October' });
  // A new description leaves the approval in place. A teacher's new amount takes it away and
  // clears `approved_by`, as the next change shows.
  expect((await seenBy(asTeacher)).status).toBe('approved');
  await asTeacher('PUT', path, { ...notice, amount: 300 });
  expect(await seenBy(asTeacher)).toMatchObject({ status: 'pending', approved_by: null });
  // A principal's change to a waiting notice doesn't approve it by the way: that takes the
  // separate request. Once it is approved, the principal may change the amount from 250 to 240 and
  // it stays approved.
  await asPrincipal('PUT', path, { ...notice, amount: 250 });
  expect((await seenBy(asTeacher)).status).toBe('pending');
  await approve();
  await asPrincipal('PUT', path, { ...notice, amount: 240 });
  expect((await seenBy(asTeacher)).status).toBe('approved');
});

// Each row gives the kind of notice, a category whose money belongs elsewhere, and one that the
// notice may still take. In the second row that last one is the category it already has, so there
// the final change only has to be accepted.
it.each([
  ['a learner’s contribution', { category_type: 'classroom_project', is_per_parent: false }, 'gpta', 'hrpta'],
  [
    'a family’s, whose cash the teacher still holds',
    { category_type: 'gpta', is_per_parent: true },
    'hrpta',
    'gpta',
  ],
])('corrects the amount of %s as long as nobody has paid more', async (_, kind, otherPurse, samePurse) => {
  const [asPrincipal, asAdviser, asParent] = (await Promise.all(
    ['principal', 'adviser', 'parent'].map(school.signIn),
  )) as [Send, Send, Send];
  const { sections, students, parents } = await workspaceFor(asAdviser);
  const family = (await workspaceFor(asParent)).students;
  // The child has to be in the adviser's class and in the parent's family at once, since the
  // adviser records the payments and the parent's view is checked afterwards.
  const child = students.find(({ id }) => family.some((own) => own.id === id));
  // The amount is ten times too high, 2,500 in place of 250. The two payments below, 100 and 150,
  // come to exactly the right amount, which makes 250 the lowest value that the correction may
  // reach.
  const notice = { ...kind, title: 'Electric fan', amount: 2_500, section_ids: [sections[0]?.id] };
  const { ids } = (await asPrincipal('POST', '/payments', notice)).data;
  const path = `/payments/${ids[0]}`;
  for (const amount_paid of [100, 150]) {
    const parent_id = parents.find(({ student_id }) => student_id === child?.id)?.id;
    const sent = paid(child?.id ?? 0, { parent_id, amount_paid });
    expect((await asAdviser('POST', `${path}/collections`, sent)).status).toBe(200);
  }
  // Issuing the notice and recording payments have sent notifications too. They are removed so
  // that the query at the end finds only those that the corrections cause.
  school.server.db.run('DELETE FROM notifications');
  // Gives the names of the refused fields if there are any, and the status otherwise, so one
  // comparison shows both that a change was refused and why.
  const put = async (changes: object) => {
    const { status, errors } = await asPrincipal('PUT', path, { ...notice, ...changes });
    return errors ? Object.keys(errors) : status;
  };
  // One centavo below the 250 that are paid is refused, and 250 itself is accepted further down.
  // The refused changes come first, while the notice still has its wrong amount.
  expect(await put({ amount: 249.99 })).toEqual(['amount']);
  expect(await put({ is_per_parent: !kind.is_per_parent })).toEqual(['is_per_parent']);
  expect(await put({ category_type: otherPurse })).toEqual(['category_type']);
  expect(await put({ amount: 250 })).toBe(200);
  const seen = noticeIn(await workspaceFor(asAdviser), notice.title);
  expect(seen).toMatchObject({ amount: 250, status: 'approved' });
  expect(seen.collections?.map(({ amount }) => amount).sort()).toEqual([100, 150]);
  const own = noticeIn(await workspaceFor(asParent), notice.title).my_balances;
  expect(own).toEqual([
    expect.objectContaining(kind.is_per_parent ? { pending_remittance_amount: 250 } : { balance: 0 }),
  ]);
  // Only those are told of the right amount who haven't paid it.
  const told = school.server.db.all<{ username: string }>(
    'SELECT DISTINCT u.username FROM notifications n JOIN users u ON u.id = n.user_id',
  );
  expect(told.length).toBeGreaterThan(0);
  // The parent has paid the full 250 and has nothing to do, so no message may go there. The check
  // that somebody was told comes before it, as an empty list would satisfy this one too.
  expect(told.map(({ username }) => username)).not.toContain('parent');
  expect(await put({ amount: 250, category_type: samePurse })).toBe(200);
});

it('lets an office for some classes ask there as their advisers do', async () => {
  const { db } = school.server;
  const grade = db.get<{ id: number }>('SELECT id FROM grade_levels WHERE level = 7')?.id;
  // Turns one account into an office for grade 7 alone. The extra roles and the link to a teacher
  // are removed, so what it may do comes from `role` and `grade_scope`. The change comes before
  // the sign-in, and the title joins role and category so that each notice is found by its own
  // name.
  const ask = async (role: string, category_type: string) => {
    db.run(
      "UPDATE users SET role = ?, roles = '[]', grade_scope = ?, teacher_id = NULL WHERE username = 'headteacher'",
      [role, JSON.stringify([grade])],
    );
    const send = await school.signIn('headteacher');
    const section_ids = (await workspaceFor(send)).creator_sections.map(({ id }) => id);
    const title = `${role} ${category_type}`;
    const { status } = await send('POST', '/payments', { title, category_type, amount: 20, section_ids });
    return [status, noticeIn(await workspaceFor(send), title)?.status];
  };
  // The status 200 only says that the notice was taken. Whether it is asked of families at once
  // depends on the role and the category: a principal's class project is approved right away,
  // while the other two wait.
  expect(await ask('principal', 'classroom_project')).toEqual([200, 'approved']);
  expect(await ask('principal', 'glpta')).toEqual([200, 'pending']);
  expect(await ask('disbursing_officer', 'classroom_project')).toEqual([200, 'pending']);
});

it('lets a teacher correct what also asks a class that has gone to a colleague', async () => {
  const { db } = school.server;
  const asTeacher = await school.signIn('teacher');
  const { creator_sections } = await workspaceFor(asTeacher);
  const [kept, given] = creator_sections;
  if (!kept || !given) throw new Error('The teacher of the demo school has one class only.');
  const teacher = "(SELECT teacher_id FROM users WHERE username = 'teacher')";
  const load = db.get<{ subject_id: number }>(
    `SELECT subject_id FROM teaching_loads WHERE section_id = ? AND teacher_id = ${teacher}`,
    [kept.id],
  );
  // The spelling mistake in the title is what the teacher corrects later. The notice asks two
  // classes, both of which the teacher has at this point.
  const notice = {
    title: 'Laboratroy kit',
    category_type: 'classroom_project',
    amount: 20,
    section_ids: [kept.id, given.id],
    subject_id: load?.subject_id,
  };
  expect((await asTeacher('POST', '/payments', notice)).status).toBe(200);
  db.run(`UPDATE schedule_entries SET teacher_id = NULL WHERE section_id = ? AND teacher_id = ${teacher}`, [
    given.id,
  ]);

  const { id, section_ids, other_sections } = noticeIn(await workspaceFor(asTeacher), notice.title);
  // After the second class is gone, the teacher gets only the first as an id that can be sent
  // back. The other appears by name alone, so the form can mention it but not change it.
  expect([section_ids, other_sections]).toEqual([[kept.id], [given.name]]);
  // The form knows only the class that is left. If the server took this list for the complete one,
  // the correction of a title would release the other class from paying.
  const shown = { ...notice, section_ids };
  const corrected = { ...shown, title: 'Laboratory kit' };
  expect(await asTeacher('PUT', `/payments/${id}`, corrected, formerValues(shown))).toMatchObject({
    status: 200,
  });
  const asked = db.all<{ section_id: number }>(
    'SELECT section_id FROM payment_category_sections WHERE category_id = ? ORDER BY section_id',
    [id],
  );
  // Read from the table, because the teacher's workspace no longer gives the id of the second
  // class. The ids are compared as numbers: the default sort would put 10 before 9.
  expect(asked.map(({ section_id }) => section_id)).toEqual([kept.id, given.id].sort((a, b) => a - b));
  // A new notice asks only the classes of today.
  expect((await asTeacher('POST', '/payments', notice)).status).toBe(422);
});

it('changes an item of a package, however long the names are that it bears', async () => {
  const asPrincipal = await school.signIn('principal');
  const name = (length: number) => 'a'.repeat(length);
  const shared = { category_type: 'gpta', section_ids: [], is_per_parent: true, amount: 10 };
  // The stored title joins package, subgroup and item with ' — '. The first item gives 150 + 3 +
  // 100 + 3 + 150 = 406 characters, far longer than any of the names that were sent.
  const items = [
    { ...shared, title: name(150), subgroup_title: name(100) },
    { ...shared, title: 'Guard' },
  ];
  const sent = { ...shared, package_title: name(150), items };
  const { data } = await asPrincipal('POST', '/payments/packages', sent);
  const [id] = data.ids;
  const item = (await workspaceFor(asPrincipal)).categories.find((notice) => notice.id === id);
  // Sends the joined title back, as a form does that shows the stored one. A limit meant for a
  // single typed name would refuse it, although only the amount changes.
  const change = { ...shared, title: item?.title, amount: 12 };
  expect(await asPrincipal('PUT', `/payments/${id}`, change)).toMatchObject({ status: 200 });
});

it('issues a package to the chosen class, and nothing outside of it', async () => {
  const asAdviser = await school.signIn('adviser');
  const { creator_sections } = await workspaceFor(asAdviser);
  const own = creator_sections.find(({ name }) => name === 'Sampaguita')?.id ?? 0;
  // The amounts are chosen with care: 140.2 * 100 is 14019.999999999998 in floating point. Cutting
  // that off to centavos would store 140.19, so the comparison below fails unless the amount is
  // rounded.
  const items = [
    { title: 'Test paper', amount: 10.1, is_per_parent: false },
    { title: 'Class project', amount: 140.2, is_per_parent: true, subgroup_title: 'Projects' },
  ];
  const sent = { package_title: 'October', category_type: 'hrpta', section_ids: [own], items };
  expect((await asAdviser('POST', '/payments/packages', sent)).status).toBe(200);
  const stored = (await workspaceFor(asAdviser)).categories.filter(({ package_title }) => package_title);
  expect(stored.map(({ title, amount, status }) => [title, amount, status]).sort()).toEqual([
    ['October — Projects — Class project', 140.2, 'approved'],
    ['October — Test paper', 10.1, 'approved'],
  ]);
  // One class that isn't the adviser's is enough to refuse the whole package, even beside a class
  // that is. A category outside the adviser's reach and a parent as sender are both answered with
  // 403.
  expect((await asAdviser('POST', '/payments/packages', { ...sent, section_ids: [own, 1] })).status).toBe(
    422,
  );
  expect((await asAdviser('POST', '/payments/packages', { ...sent, category_type: 'gpta' })).status).toBe(
    403,
  );
  expect((await (await school.signIn('parent'))('POST', '/payments/packages', sent)).status).toBe(403);
});

it('keeps cash in sight whose learner has left, until the treasurer has it', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const { notice, learner, parent } = await unpaidLearner(asAdviser, 'PTA contribution');
  const body = paid(learner.id, { amount_paid: 250, parent_id: parent });
  const { data } = await asAdviser('POST', `/payments/${notice.id}/collections`, body);
  // Read after the payment, so the 250 is already among the cash held. The departure must not
  // change that sum, while the number of those who are asked falls by one.
  const before = noticeIn(await workspaceFor(asAdviser), 'PTA contribution');
  db.run(
    "UPDATE enrollments SET exit_type = 'transferred_out', exit_date = '2026-10-05' WHERE learner_id = ? AND is_active = 1",
    [learner.id],
  );
  const after = noticeIn(await workspaceFor(asAdviser), 'PTA contribution');
  expect(after.teacher_held_total).toBe(before.teacher_held_total);
  expect(after.eligible_count).toBe((before.eligible_count ?? 0) - 1);
  expect(after.collections).toContainEqual(
    expect.objectContaining({ id: data.id, can_remit: true, student_name: learner.name }),
  );
  const asPrincipal = await school.signIn('principal');
  // Even after the learner has left, the principal can correct the cash, here from 250 to 240.
  // Otherwise a counting mistake would have to be handed over as it is.
  const counted = { ...paid(learner.id), amount_paid: 240 };
  expect((await asPrincipal('PUT', `/payments/collections/${data.id}`, counted)).status).toBe(200);

  // In another class now, the learner is none of this adviser's.
  db.run(
    'UPDATE enrollments SET exit_type = NULL, exit_date = NULL, section_id = 1 WHERE learner_id = ? AND is_active = 1',
    [learner.id],
  );
  const moved = noticeIn(await workspaceFor(asAdviser), 'PTA contribution');
  expect(moved.collections?.some(({ id }) => id === data.id)).toBe(true);
  // The notice can't be deleted while a teacher holds money for it. The message has to say what to
  // do first.
  expect((await asPrincipal('DELETE', `/payments/${notice.id}`)).message).toMatch(/Remit it first/);
});

it('leaves a teacher who has no class any more the cash to hand over', async () => {
  const asTeacher = await school.signIn('teacher');
  const { notice, learner, parent } = await unpaidLearner(asTeacher, 'PTA contribution');
  const body = paid(learner.id, { amount_paid: 250, parent_id: parent });
  const { data: cash } = await asTeacher('POST', `/payments/${notice.id}/collections`, body);
  // Takes all lessons from the teacher, and with them the classes. The payment stays the only one
  // in the workspace, and with `can_remit` the teacher can still hand it over.
  school.server.db.run(
    "UPDATE schedule_entries SET teacher_id = NULL WHERE teacher_id = (SELECT teacher_id FROM users WHERE username = 'teacher')",
  );
  const { sections, categories } = await workspaceFor(asTeacher);
  expect(sections).toEqual([]);
  const held = categories.flatMap(({ collections = [] }) => collections);
  expect(held).toEqual([expect.objectContaining({ id: cash.id, can_remit: true })]);
});

it('offers staff who see the whole school the money of the classes alone in which they collect', async () => {
  const asHeadTeacher = await school.signIn('headteacher');
  const { sections, students, categories } = await workspaceFor(asHeadTeacher);
  const notice = noticeIn({ categories } as PaymentsWorkspace, 'School ID and lanyard');
  const payers = new Set(notice.collections?.map(({ student_id }) => student_id));
  const outcomes = [];
  // Tries one payment in each class. A class without an unpaid learner is skipped. `is_only_read`
  // may be absent, which counts as false.
  for (const { id, is_only_read = false } of sections) {
    const learner = students.find((one) => one.section_id === id && !payers.has(one.id));
    if (!learner) continue;
    const { status } = await asHeadTeacher('POST', `/payments/${notice.id}/collections`, paid(learner.id));
    outcomes.push({ is_only_read, status });
  }
  expect(outcomes).toContainEqual({ is_only_read: true, status: 422 });
  expect(outcomes).toContainEqual({ is_only_read: false, status: 200 });
  // Looks for classes where the mark and the outcome contradict each other: marked as read only
  // and yet accepted, or unmarked and refused. The two checks before it make sure that both sorts
  // of class were tried at all.
  expect(outcomes.filter(({ is_only_read, status }) => is_only_read === (status === 200))).toEqual([]);

  const onlyRead = sections.filter(({ is_only_read }) => is_only_read).map(({ id }) => id);
  const elsewhere = students.filter(({ section_id }) => onlyRead.includes(section_id)).map(({ id }) => id);
  // Payments for which a paper receipt can still be entered. There must be some, and none may be
  // for a learner of a class that is only read. `notice` was fetched before the loop, so the
  // payments made in it aren't among them.
  const receiptable = notice.collections?.filter((payment) => Number(payment.receipt_unreceipted_amount) > 0);
  expect(receiptable?.length).toBeGreaterThan(0);
  expect(receiptable?.filter(({ student_id }) => elsewhere.includes(student_id))).toEqual([]);
});

it('settles a receipt that was taken in as cash once the treasurer has accepted it', async () => {
  const asAdviser = await school.signIn('adviser');
  const { notice, learner } = await unpaidLearner(asAdviser, 'PTA contribution');
  // The adviser's claim has no photo and is accepted, whereas a family's is refused without one.
  // It counts as cash in the teacher's hands.
  const form = claimOf([[notice.id, learner.id, '250.00']], '250.00');
  const claim = (await asAdviser('POST', '/payments/submissions', form)).data;
  const custody = async () => {
    const { data } = await school.send('GET', `/payments/receipts/${claim.system_receipt_number}`);
    // The receipt gives a custody state as long as the money is on its way. After the treasurer's
    // approval there is none, and the status takes its place, so the readings run 'teacher_held',
    // 'remittance_pending', 'verified'.
    return data.custody_status ?? data.status;
  };
  expect([claim.status, await custody()]).toEqual(['pending_remittance', 'teacher_held']);
  const collections = noticeIn(await workspaceFor(asAdviser), 'PTA contribution').collections ?? [];
  const { data } = await asAdviser('POST', '/payments/remittances', {
    collection_ids: collections.filter(({ submission_id }) => submission_id === claim.id).map(({ id }) => id),
    remittance_date: '2026-10-06',
    remittance_method: 'cash',
  });
  expect(await custody()).toBe('remittance_pending');
  const asTreasurer = await school.signIn('treasurer');
  await asTreasurer('POST', `/payments/remittances/${data.id}/review`, { decision: 'approve' });
  expect(await custody()).toBe('verified');
});

it('writes to the school year of the record, or to the one that a new record names', async () => {
  const asPrincipal = await school.signIn('principal');
  const lastYear = async () =>
    (await asPrincipal('GET', '/payments?school_year_id=1')).data as PaymentsWorkspace;
  const { sections, collector_candidates } = await lastYear();
  const section = sections[0]?.id ?? 0;
  const notice = { title: 'Of last year', category_type: 'hrpta', amount: 50, section_ids: [section] };
  // The class belongs to last year, so the new notice has to name that year. The payment for it
  // below names none: its year follows from the notice.
  expect((await asPrincipal('POST', '/payments', { ...notice, school_year_id: 1 })).status).toBe(200);
  const issued = noticeIn(await lastYear(), notice.title);
  const learner = (await lastYear()).students.find(({ section_id }) => section_id === section);
  const path = `/payments/${issued.id}/collections`;
  expect((await asPrincipal('POST', path, paid(learner?.id ?? 0, { amount_paid: 50 }))).status).toBe(200);
  expect(noticeIn(await lastYear(), notice.title).collected_total).toBe(50);

  const user_ids = [collector_candidates[0]?.id];
  await asPrincipal('PUT', '/payments/collectors', { school_year_id: 1, user_ids });
  expect((await lastYear()).designated_collector_ids).toEqual(user_ids);
  // The collectors are kept for each year. Naming one for last year must leave this year's list
  // empty.
  expect((await workspaceFor(asPrincipal)).designated_collector_ids).toEqual([]);
});

it('tells who corrects cash or names collectors after a colleague what that one has saved', async () => {
  const asAdviser = await school.signIn('adviser');
  const asPrincipal = await school.signIn('principal');
  const { notice, learner, parent } = await unpaidLearner(asAdviser, 'PTA contribution');
  const body = paid(learner.id, { parent_id: parent, amount_paid: 200 });
  const { data: cash } = await asAdviser('POST', `/payments/${notice.id}/collections`, body);
  // What both colleagues had on their screens: 200 pesos, no receipt number and no remarks. Both
  // corrections are sent against these values, although the first one has made them out of date.
  const shown = { ...paid(learner.id, { amount_paid: 200 }), receipt_number: null, remarks: null };
  const correct = (send: Send, changes: object) =>
    send('PUT', `/payments/collections/${cash.id}`, { ...shown, ...changes }, formerValues(shown));
  expect((await correct(asAdviser, { amount_paid: 150 })).status).toBe(200);
  // The amount sent is still 200, the same as shown, so it isn't taken for a change. The 150 that
  // the adviser has saved stays, and only the remark is added.
  expect((await correct(asPrincipal, { remarks: 'Counted twice' })).status).toBe(200);
  // Now the amount is changed from the 200 shown to 100, while 150 is stored. The answer names
  // both values, so the page can show what the colleague has saved.
  expect(await correct(asPrincipal, { amount_paid: 100 })).toMatchObject({
    status: 409,
    conflicts: { amount_paid: { stored: 150, sent: 100 } },
  });
  const { collections } = noticeIn(await workspaceFor(asAdviser), 'PTA contribution');
  expect(collections).toContainEqual(
    expect.objectContaining({ id: cash.id, amount: 150, remarks: 'Counted twice' }),
  );
  // Deleting carries the amount that the user saw. With 200 it is refused, as the user would take
  // back something other than what was on the screen. With the stored 150 it goes through. The
  // order in the array matters, because the second call removes the payment.
  const archive = async (amount_paid: number) =>
    (
      await asPrincipal(
        'DELETE',
        `/payments/collections/${cash.id}`,
        undefined,
        formerValues({ amount_paid }),
      )
    ).status;
  expect([await archive(200), await archive(150)]).toEqual([409, 200]);

  const { collector_candidates, designated_collector_ids: user_ids } = await workspaceFor(asPrincipal);
  const [one, other] = collector_candidates.map(({ id }) => id).sort((a, b) => a - b);
  // Both calls send the list as it was before either of them. The first finds it unchanged, while
  // the second finds `[one]` stored and gets a conflict instead of replacing it unseen.
  const designate = (id: number | undefined) =>
    asPrincipal('PUT', '/payments/collectors', { user_ids: [id] }, formerValues({ user_ids }));
  expect((await designate(one)).status).toBe(200);
  expect(await designate(other)).toMatchObject({ status: 409, conflicts: { user_ids: { stored: [one] } } });
  expect((await workspaceFor(asPrincipal)).designated_collector_ids).toEqual([one]);
});

it('never loses or makes a centavo, whatever is recorded, corrected, taken back, remitted and reviewed', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const asTreasurer = await school.signIn('treasurer');
  const asPrincipal = await school.signIn('principal');
  db.run('DELETE FROM payments');
  const { students, parents, categories } = await workspaceFor(asAdviser);
  // A fixed start makes the 300 steps the same in each run, so a failure can be repeated. Adding a
  // step or one more call of `random` changes everything that follows it.
  let seed = 41;
  // Gives a whole number from 0 to `below` - 1. The first seed is 41 * 48271 = 1979111. The
  // products stay below 2 to the 53rd, so they are exact. With `below` 0 the result is NaN, and
  // `oneOf` on an empty list thus gives undefined.
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const oneOf = <Item>(items: Item[]) => items[random(items.length)];

  type Place = 'official' | 'held' | 'remitted';
  /** What was entered, and where it must be by now. */
  const entered = new Map<number, { centavos: number; place: Place }>();
  // Remittances without a decision yet, by id, with the payments in each. `review` draws from
  // these and needs the payments to know what to move.
  const open = new Map<number, number[]>();
  const at = (place: Place) => [...entered].flatMap(([id, payment]) => (payment.place === place ? id : []));
  // Adds whole centavos, so no rounding can hide a difference from the server's figures.
  const sumAt = (place: Place) => at(place).reduce((sum, id) => sum + (entered.get(id)?.centavos ?? 0), 0);
  const steps = {
    async record() {
      const learner = oneOf(students)?.id ?? 0;
      // From 1 to 9000 centavos, that is 0.01 to 90.00 pesos. Small amounts let many payments fit
      // before a contribution is full.
      const centavos = 1 + random(9_000);
      const { status, data } = await asAdviser('POST', `/payments/${oneOf(categories)?.id}/collections`, {
        ...paid(learner, { amount_paid: (centavos / 100).toFixed(2) }),
        parent_id: parents.find(({ student_id }) => student_id === learner)?.id,
      });
      // The place is taken from the answer, because it depends on the notice that was drawn. A
      // refused payment isn't entered at all, so refusals are an ordinary part of the run.
      const place = data?.payment_status === 'official_paid' ? 'official' : 'held';
      if (status === 200) entered.set(data.id, { centavos, place });
    },
    async correct() {
      const id = oneOf([...entered.keys()]) ?? 0;
      const centavos = 1 + random(9_000);
      const change = { ...paid(0), amount_paid: centavos / 100 };
      const { status } = await asAdviser('PUT', `/payments/collections/${id}`, change);
      // An accepted correction is expected to be of cash that the adviser holds. If the server let
      // the adviser correct money in another place, the sums at the end would no longer agree.
      if (status === 200) entered.set(id, { centavos, place: 'held' });
    },
    async archive() {
      const id = oneOf([...entered.keys()]) ?? 0;
      if ((await asPrincipal('DELETE', `/payments/collections/${id}`)).status === 200) entered.delete(id);
    },
    async enterReceipt() {
      const centavos = 1 + random(9_000);
      const total = (centavos / 100).toFixed(2);
      const notice = categories.find(({ category_type }) => category_type === 'gpta')?.id ?? 0;
      const form = claimOf([[notice, oneOf(students)?.id ?? 0, total]], total);
      const { status, data } = await asAdviser('POST', '/payments/submissions', form);
      if (status !== 200) return;
      // The answer describes the claim, but the map is kept by payment. The claim has one line, so
      // one payment is looked up for it.
      const stored = db.get<{ id: number }>('SELECT id FROM payments WHERE claim_id = ?', [data.id]);
      entered.set(stored?.id ?? 0, { centavos, place: 'held' });
    },
    async rejectReceipt() {
      const { data } = await asPrincipal('GET', '/payments/submissions');
      const receipt = oneOf(data as ReceiptClaim[]);
      const sent = { decision: 'reject', version: receipt?.version };
      const { status } = await asPrincipal('POST', `/payments/submissions/${receipt?.id}/review`, sent);
      // Any claim may be drawn, also one already decided or not eligible, and then the status
      // isn't 200 and nothing changes. After a rejection its payments no longer count anywhere, so
      // they leave the map.
      const payments = db.all<{ id: number }>('SELECT id FROM payments WHERE claim_id = ?', [
        receipt?.id ?? 0,
      ]);
      if (status === 200) for (const { id } of payments) entered.delete(id);
    },
    async remit() {
      // Now and then with one that may be gone already.
      const other = random(4) ? [] : [oneOf([...entered.keys()])];
      // Takes one to three payments that are held and, one time in four, any payment at all, which
      // may be official or remitted. The set keeps that one from being sent twice.
      const collection_ids = [...new Set([...at('held').slice(0, 1 + random(3)), ...other])];
      const body = { collection_ids, remittance_date: '2026-10-06', remittance_method: 'cash' };
      const { status, data } = await asAdviser('POST', '/payments/remittances', body);
      if (status !== 200) return;
      // The ids come from the answer and not from the request, so the map follows what the server
      // has really put into the remittance.
      const ids: number[] = data.lines.map((line: { collection_id: number }) => line.collection_id);
      open.set(data.id, ids);
      for (const id of ids) move(id, 'remitted');
    },
    async review() {
      // With nothing open, both default values apply: the request goes to no real remittance and
      // no payment is moved. One decision in three is a rejection, which brings the cash back to
      // the teacher.
      const [remittance, ids = []] = oneOf([...open]) ?? [];
      const decision = random(3) ? 'approve' : 'reject';
      await asTreasurer('POST', `/payments/remittances/${remittance}/review`, { decision });
      for (const id of ids) move(id, decision === 'approve' ? 'official' : 'held');
      open.delete(remittance ?? 0);
    },
  };
  // Changes the place and keeps the amount. A payment that is no longer in the map would come back
  // with 0 centavos and so add nothing to a sum.
  function move(id: number, place: Place) {
    entered.set(id, { centavos: entered.get(id)?.centavos ?? 0, place });
  }
  const { record, correct, archive, enterReceipt, rejectReceipt, remit, review } = steps;
  const receipts = [enterReceipt, enterReceipt, rejectReceipt];
  // A step that is listed more often is drawn more often: recording has 5 of the 13 places,
  // entering a receipt 2, remitting 2, the others 1 each. The steps are awaited one by one, so the
  // map is up to date before the next is chosen.
  const turns = [record, record, record, record, record, correct, archive, ...receipts, remit, remit, review];
  for (let turn = 0; turn < 300; turn++) await oneOf(turns)?.();

  const after = await workspaceFor(asAdviser);
  // Each notice's figure is turned into centavos and rounded before it is added, so the sums can
  // be compared exactly with the map.
  const shown = (field: 'collected_total' | 'teacher_held_total' | 'remittance_pending_total') =>
    after.categories.reduce((sum, notice) => sum + Math.round(100 * Number(notice[field])), 0);
  expect([shown('collected_total'), shown('teacher_held_total'), shown('remittance_pending_total')]).toEqual([
    sumAt('official'),
    sumAt('held'),
    sumAt('remitted'),
  ]);
  const places = [at('official'), at('held'), at('remitted')].map(({ length }) => length);
  // Guards the comparison above: with more than three payments in each place, it can't have
  // succeeded on zeros. The same is asked of the rejected claims.
  expect(Math.min(...places)).toBeGreaterThan(3);
  const rejected = db.all("SELECT 1 FROM payment_claims WHERE status = 'rejected'");
  expect(rejected.length).toBeGreaterThan(3);
  const remittances: Remittance[] = (await asTreasurer('GET', '/payments/remittances')).data;
  const waiting = remittances.filter(({ status }) => status === 'pending');
  // The pending remittances have to add up to the cash on its way. It is a second path to the same
  // sum, through the treasurer's list and not through the notices.
  expect(waiting.reduce((sum, { total_amount }) => sum + Math.round(100 * Number(total_amount)), 0)).toBe(
    sumAt('remitted'),
  );
});

it('lets nobody accept the money that they hand over: the treasurer’s own goes to the school head', async () => {
  // Makes the adviser's own person the treasurer of the association, so that the one who hands
  // over the cash and the one who would accept it are the same.
  school.server.db.run(
    `UPDATE officers SET person_id = (SELECT parent_id FROM users WHERE username = 'adviser')
     WHERE body = 'gpta' AND position = 'treasurer'`,
  );
  const asAdviser = await school.signIn('adviser');
  const asPrincipal = await school.signIn('principal');
  const { notice, learner, parent } = await unpaidLearner(asAdviser, 'PTA contribution');
  const body = paid(learner.id, { amount_paid: 250, parent_id: parent });
  const { data: cash } = await asAdviser('POST', `/payments/${notice.id}/collections`, body);
  const remittance = { collection_ids: [cash.id], remittance_date: '2026-10-06', remittance_method: 'cash' };
  const { data: sent } = await asAdviser('POST', '/payments/remittances', remittance);

  const mayReview = async (send: Send) =>
    ((await send('GET', '/payments/remittances')).data as Remittance[]).find(({ id }) => id === sent.id)
      ?.can_review;
  // The flag that a page goes by and the answer to the request itself have to agree: false and 403
  // for the adviser, true and an approval for the principal.
  expect([await mayReview(asAdviser), await mayReview(asPrincipal)]).toEqual([false, true]);
  const accept = (send: Send) =>
    send('POST', `/payments/remittances/${sent.id}/review`, { decision: 'approve' });
  expect((await accept(asAdviser)).status).toBe(403);
  expect((await accept(asPrincipal)).data.status).toBe('approved');
});

it('accepts no receipt for a notice that waits for its approval again', async () => {
  const asParent = await school.signIn('parent');
  const { students, categories } = await workspaceFor(asParent);
  const notice = noticeIn({ categories } as PaymentsWorkspace, 'School ID and lanyard');
  const owing = students.find(({ id }) => !notice.collections?.some((payment) => payment.student_id === id));
  const form = claimOf([[notice.id, owing?.id ?? 0, '120']], '120', photo());
  const { data: claim } = await asParent('POST', '/payments/submissions', form);
  // The claim is sent while the notice is approved, and only then does the notice go back to
  // waiting. In the other order the claim might be refused at once, and its approval would never
  // be tried.
  school.server.db.run("UPDATE payment_categories SET status = 'pending' WHERE id = ?", [notice.id]);

  const asPrincipal = await school.signIn('principal');
  const approve = (path: string) => asPrincipal('POST', `${path}/review`, { decision: 'approve' });
  const refused = await approve(`/payments/submissions/${claim.id}`);
  expect([refused.status, refused.message]).toEqual([422, expect.stringContaining('no longer approved')]);
  await approve(`/payments/${notice.id}`);
  // The refusal before has left the claim undecided. Once the notice is approved again, the same
  // claim can be approved without being sent a second time.
  expect((await approve(`/payments/submissions/${claim.id}`)).data.status).toBe('verified');
});

it('keeps two families apart that share a guardian', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  // Reads the workspace again at each call, as the household key follows from the family links
  // that the test changes in between.
  const householdOf = async (learner: number) =>
    (await workspaceFor(asAdviser)).students.find(({ id }) => id === learner)?.household_key;
  const { learner } = await unpaidLearner(asAdviser, 'PTA contribution');
  const aunt = "(SELECT parent_id FROM users WHERE username = 'parent')";
  // Links the learner to a second family's parent, but as a guardian. While the learner's other
  // links exist, this one must not change the household.
  db.run(`INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (${aunt}, ?, 'guardian')`, [
    learner.id,
  ]);
  expect(await householdOf(learner.id)).toBe(learner.household_key);
  // With the other links gone, the guardian is the only relation left, and the household key now
  // follows from it.
  db.run("DELETE FROM family_links WHERE learner_id = ? AND relationship <> 'guardian'", [learner.id]);
  expect(await householdOf(learner.id)).toBe('family:1');
});

it('asks a family once, also where a younger child has one parent on record alone', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const { notice, learner } = await unpaidLearner(asAdviser, 'PTA contribution');
  const parentOf = (relationship: string) =>
    db.get<{ id: number }>(
      'SELECT parent_id AS id FROM family_links WHERE learner_id = ? AND relationship = ?',
      [learner.id, relationship],
    )?.id ?? 0;
  const [mother, father] = [parentOf('mother'), parentOf('father')];
  const paying = new Set(notice.collections?.map(({ student_id }) => student_id));
  const classmates = (await workspaceFor(asAdviser)).students.filter(
    ({ id, household_key }) => !paying.has(id) && household_key !== learner.household_key,
  );
  // Three classmates who haven't paid and aren't of the learner's household. Their family links
  // are rewritten below, so it doesn't matter which families they had.
  const [younger, halfBrother, stranger] = classmates.map(({ id }) => id) as [number, number, number];
  const stepmother = db.run(
    "INSERT INTO parents (school_id, firstname, lastname) VALUES (1, 'Nena', 'Ramos')",
  ).id;
  // Replaces the parents of a child by exactly those given. All are entered with the same
  // relationship, so the households found below can't come from telling a mother from a father.
  const name = (child: number, ...parents: number[]) => {
    db.run('DELETE FROM family_links WHERE learner_id = ?', [child]);
    for (const parent of parents) {
      db.run("INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, 'father')", [
        parent,
        child,
      ]);
    }
  };
  // The younger child has one of the learner's two parents, the one with the higher id. A
  // household key made from the lowest parent id alone would separate the two, and it must not.
  name(younger, Math.max(mother, father));
  // The half-brother shares that same parent but has another as well, which makes it a different
  // couple and another household. The stranger has only the stepmother and joins the half-brother,
  // by the same rule that joins the younger child to the learner.
  name(halfBrother, Math.max(mother, father), stepmother);
  name(stranger, stepmother);
  const { students, family_stats } = await workspaceFor(asAdviser);
  const householdOf = (child: number) => students.find(({ id }) => id === child);
  expect(householdOf(younger)).toMatchObject({
    household_key: learner.household_key,
    household_kind: 'parents',
  });
  expect(householdOf(halfBrother)?.household_key).not.toBe(learner.household_key);
  expect(householdOf(stranger)?.household_key).toBe(householdOf(halfBrother)?.household_key);
  // Counts households and not learners, since siblings share a key. The server's number has to
  // agree with it.
  const single = new Set(
    students
      .filter(({ household_kind }) => household_kind === 'single_parent')
      .map((one) => one.household_key),
  );
  expect(family_stats?.single_parent_families).toBe(single.size);

  const pay = (child: number, parent: number) =>
    asAdviser(
      'POST',
      `/payments/${notice.id}/collections`,
      paid(child, { amount_paid: 250, parent_id: parent }),
    );
  expect((await pay(learner.id, mother)).status).toBe(200);
  // The learner's family has paid its 250 one line above, so the sibling's payment is refused even
  // though a different child is named. The stranger's household still owes its own.
  expect((await pay(younger, Math.max(mother, father))).message).toContain('already paid in full');
  expect((await pay(stranger, stepmother)).status).toBe(200);
});

it('lets the office hand over the cash of a teacher who can’t any more, and name other collectors', async () => {
  const asPrincipal = await school.signIn('principal');
  const asAdviser = await school.signIn('adviser');
  const { notice, learner, parent } = await unpaidLearner(asAdviser, 'PTA contribution');
  const body = paid(learner.id, { amount_paid: 250, parent_id: parent });
  const { data: cash } = await asAdviser('POST', `/payments/${notice.id}/collections`, body);
  // Sorted by username, so the adviser comes first and the teacher second, as the next line relies
  // on.
  const accounts = school.server.db.all<{ id: number; teacher_id: number }>(
    "SELECT id, teacher_id FROM users WHERE username IN ('adviser', 'teacher') ORDER BY username",
  );
  const [adviser, teacher] = accounts.map(({ id }) => id);
  await asPrincipal('PUT', '/payments/collectors', { user_ids: [adviser, teacher] });
  const remittance = { collection_ids: [cash.id], remittance_date: '2026-10-06', remittance_method: 'cash' };
  const remit = () => asPrincipal('POST', '/payments/remittances', remittance);
  // The principal can't hand over the cash while the adviser is still able to. The same request
  // succeeds at the end, once that is no longer so.
  expect((await remit()).status).toBe(422);

  // In an office without the payments, the teacher can't hand it over either.
  const leftBehind = async () =>
    (await workspaceFor(asPrincipal)).categories
      .flatMap(({ collections = [] }) => collections)
      .find(({ id }) => id === cash.id)?.collector_left;
  const work = (role: string, roles: string) =>
    school.server.db.run('UPDATE users SET role = ?, roles = ? WHERE id = ?', [role, roles, adviser ?? 0]);
  // The additional roles count as well as the main one. A registrar who is also a parent can't
  // handle the cash, but one who is also a class adviser can, and the mark disappears.
  work('registrar', '["parent"]');
  expect(await leftBehind()).toBe(true);
  work('registrar', '["class_adviser"]');
  expect(await leftBehind()).toBe(undefined);

  await asPrincipal('DELETE', `/tavrel/teachers/${accounts[0]?.teacher_id}`);
  const { designated_collector_ids, categories } = await workspaceFor(asPrincipal);
  // The account of the removed teacher also drops out of the collectors. If it stayed in the list,
  // sending the list back as shown, as the next request does, could fail on an account that is
  // gone.
  expect(designated_collector_ids).toEqual([teacher]);
  const saved = await asPrincipal('PUT', '/payments/collectors', { user_ids: designated_collector_ids });
  expect(saved.status).toBe(200);
  const held = categories.flatMap(({ collections = [] }) => collections).find(({ id }) => id === cash.id);
  expect(held).toMatchObject({ can_remit: true, collector_left: true });
  const { data } = await remit();
  const asTreasurer = await school.signIn('treasurer');
  const accepted = await asTreasurer('POST', `/payments/remittances/${data.id}/review`, {
    decision: 'approve',
  });
  expect(accepted.data).toMatchObject({ status: 'approved', total_amount: 250 });
});

/**
 * Attaches a paper receipt to a payment on record. The claim form is built without lines, because
 * a line here names the payment and not a notice and learner. The amount may be a part of the
 * payment, and the number of the paper is 'A-17' as in the claims.
 */
async function attach(send: Send, payment: number, amount: string) {
  const form = claimOf([], amount, photo());
  form.set('lines[0][collection_id]', String(payment));
  form.set('lines[0][amount]', amount);
  form.set('receipt_date', '2026-10-05');
  expect((await send('POST', '/payments/receipt-evidence', form)).status).toBe(200);
}

it('doubts no accepted claim when its own paper receipt is attached to its payment', async () => {
  const asAdviser = await school.signIn('adviser');
  const { learner, notice } = await unpaidLearner(asAdviser, 'School ID and lanyard');
  const claim = claimOf([[notice.id, learner.id, '30']], '30');
  const { id } = (await asAdviser('POST', '/payments/submissions', claim)).data;
  const { collections } = noticeIn(await workspaceFor(asAdviser), 'School ID and lanyard');
  // The paper bears the same number as the claim, and belongs to the payment that the claim itself
  // has made. It must not be counted as a second use of the number, so the risk stays 'low'.
  await attach(asAdviser, collections?.find(({ submission_id }) => submission_id === id)?.id ?? 0, '30');
  const [accepted] = (await asAdviser('GET', '/payments/submissions')).data as ReceiptClaim[];
  expect(accepted?.receipt_analysis?.risk).toBe('low');
});

it('takes a paper receipt once for a learner and contribution, whichever form staff enter it in', async () => {
  const asAdviser = await school.signIn('adviser');
  const title = 'School ID and lanyard';
  const { learner, notice } = await unpaidLearner(asAdviser, title);
  const collect = (receipt_number: string) =>
    asAdviser(
      'POST',
      `/payments/${notice.id}/collections`,
      paid(learner.id, { amount_paid: 20, receipt_number }),
    );
  const submit = (printed: string) => {
    const form = claimOf([[notice.id, learner.id, '30']], '30');
    // Uses `set`, as `append` would leave 'A-17' in the form beside the new number.
    form.set('external_receipt_number', printed);
    return asAdviser('POST', '/payments/submissions', form);
  };
  expect((await submit('OR 1234')).status).toBe(200);
  // 'or-1234' and 'O.R. No. 01234' have to be recognised as 'OR 1234': case, punctuation, the
  // words before the number and a leading zero make no difference. The second refusal comes
  // through the other form and names the contribution where the receipt is already recorded.
  expect((await submit('or-1234')).errors).toHaveProperty('external_receipt_number');
  expect((await collect('O.R. No. 01234')).errors?.receipt_number?.[0]).toContain(`“${title}”`);
  expect((await collect('1235')).status).toBe(200);
  // With a date behind it, the same number is accepted as a different receipt, and the claim that
  // was accepted before isn't put in doubt by it.
  expect((await collect('OR 1234, Oct 5')).status).toBe(200);
  const [accepted] = (await asAdviser('GET', '/payments/submissions')).data as ReceiptClaim[];
  expect(accepted?.receipt_analysis?.risk).toBe('low');
  // A remark without a number identifies no paper, so it may be repeated. The amounts are kept
  // small for this: 30 + 20 + 20 + 20 + 20 = 110, still within the 120 of the notice.
  for (const _ of ['first', 'second']) expect((await collect('partial')).status).toBe(200);

  // A family shows the receipt to the advisers of all its children.
  const family = await unpaidLearner(asAdviser, 'PTA contribution');
  const payment = { amount_paid: 30, receipt_number: 'GPTA 7', parent_id: family.parent };
  const pay = () =>
    asAdviser('POST', `/payments/${family.notice.id}/collections`, paid(family.learner.id, payment));
  const { data } = await pay();
  const { db } = school.server;
  // A learner from another class is given the same parents and thereby becomes a sibling. The
  // payment is then moved over, so that the number is on record only with a child of that other
  // class.
  const sibling =
    db.get<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = 13')?.id ?? 0;
  db.run('DELETE FROM family_links WHERE learner_id = ?', [sibling]);
  db.run(
    'INSERT INTO family_links (learner_id, parent_id, relationship) SELECT ?, parent_id, relationship FROM family_links WHERE learner_id = ?',
    [sibling, family.learner.id],
  );
  db.run('UPDATE payments SET learner_id = ? WHERE id = ?', [sibling, data.id]);
  // Paying the same 30 again would fit into the 250. What stops it is the number, found with the
  // sibling.
  expect((await pay()).errors).toHaveProperty('receipt_number');
});

it.each([
  ['attached to a payment', undefined],
  ['entered with a date', 'A 17 Oct 5'],
])('knows a paper receipt again that was %s', async (_, receipt_number) => {
  const [asAdviser, asParent] = [await school.signIn('adviser'), await school.signIn('parent')];
  // Starts without payments, so that the child owes the full 120 and no receipt number is in use.
  school.server.db.run('DELETE FROM payments');
  const { students, categories } = await workspaceFor(asAdviser);
  const { id } = noticeIn({ categories } as PaymentsWorkspace, 'School ID and lanyard');
  const family = (await workspaceFor(asParent)).students;
  const child = students.find((learner) => family.some((own) => own.id === learner.id))?.id ?? 0;
  const collect = (number?: string) => {
    const cash = paid(child, { amount_paid: 20, receipt_number: number });
    return asAdviser('POST', `/payments/${id}/collections`, cash);
  };
  const submit = (send: Send) =>
    send('POST', '/payments/submissions', claimOf([[id, child, '20']], '20', photo()));
  const payment = (await collect(receipt_number)).data.id;
  // Without a number in the payment, the paper is attached in two parts, 15 and 5, which make up
  // the 20. Both parts bear the same number and must be accepted. With a number, the list is empty
  // and nothing is attached.
  for (const part of receipt_number ? [] : ['15', '5']) await attach(asAdviser, payment, part);
  expect((await collect('A-17')).errors).toHaveProperty('receipt_number');
  expect((await submit(asAdviser)).errors).toHaveProperty('external_receipt_number');
  // Staff are refused the number in both forms. The parent's claim with the same number is taken
  // in without a word about it, and the mark 'high' appears only to those who decide on it.
  const { id: claim } = (await submit(asParent)).data;
  const [sent] = (await asAdviser('GET', '/payments/submissions')).data as ReceiptClaim[];
  expect(sent?.receipt_analysis?.risk).toBe('high');
  await asAdviser('POST', `/payments/submissions/${claim}/review`, { decision: 'reject' });
  // Nothing is said to be left of it.
  const { items } = (await asParent('GET', '/notifications?status=unread')).data;
  expect(items[0].message).toBe(`${sent?.system_receipt_number} · ₱20.00`);
  // A number with a date other than the recorded one is taken for another paper and accepted,
  // while 'A-17' without a date was refused above.
  expect((await collect('A-17 Oct 6')).status).toBe(200);
});
