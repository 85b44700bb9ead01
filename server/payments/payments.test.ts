import { afterEach, beforeEach, expect, it } from 'vitest';
import type { PaymentNotice, PaymentsWorkspace } from '../../src/payments/records.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

const workspaceFor = async (send: Send): Promise<PaymentsWorkspace> => (await send('GET', '/payments')).data;
const noticeIn = ({ categories }: PaymentsWorkspace, title: string) =>
  categories.find((notice) => notice.title === title) as PaymentNotice;

async function noticesFor(user: string) {
  const workspace = await workspaceFor(await school.signIn(user));
  return {
    workspace,
    id: noticeIn(workspace, 'School ID and lanyard'),
    pta: noticeIn(workspace, 'PTA contribution'),
  };
}

const paid = (learner: number, more = {}) => ({
  student_id: learner,
  amount_paid: 120,
  payment_date: '2026-10-05',
  payment_method: 'cash',
  ...more,
});

/** A learner of the adviser's class who still owes everything. */
async function unpaidLearner(send: Send, title: string) {
  const { students, categories, parents } = await workspaceFor(send);
  const notice = categories.find((found) => found.title === title) as PaymentNotice;
  const payers = new Set(
    notice.collections?.flatMap(({ student_id, household_key }) => [student_id, household_key]),
  );
  const learner = students.find(
    ({ id, household_key }) => !payers.has(id) && household_key && !payers.has(household_key),
  );
  if (!learner) throw new Error('Everyone has paid.');
  return { notice, learner, parent: parents.find(({ student_id }) => student_id === learner.id)?.id };
}

it('tells a family what it owes: for each child, or once for all', async () => {
  const { id, pta, workspace } = await noticesFor('parent');
  expect(id.my_balances?.map(({ balance }) => balance).sort()).toEqual([0, 0, 120]);
  expect(pta.my_balances).toHaveLength(1);
  expect(workspace.students).toHaveLength(3);
  const strangers = workspace.categories
    .flatMap(({ collections = [] }) => collections)
    .filter(({ student_id }) => !workspace.students.some((learner) => learner.id === student_id));
  expect(strangers).toEqual([]);
});

it('counts a contribution of the family that was paid with a sibling of another class', async () => {
  const { db } = school.server;
  const before = (await noticesFor('adviser')).pta;
  const siblings =
    '(SELECT learner_id FROM family_links WHERE parent_id = (SELECT parent_id FROM users WHERE username = ?))';
  db.run(`DELETE FROM payments WHERE category_id = 1 AND learner_id IN ${siblings}`, ['parent']);
  const unpaid = (await noticesFor('adviser')).pta;
  expect(unpaid.collected_count).toBe((before.collected_count ?? 0) - 1);
  db.run(
    `INSERT INTO payments (category_id, learner_id, amount, paid_on) SELECT 1, MAX(learner_id), 25000, '2026-10-05' FROM ${siblings}`,
    ['parent'],
  );
  expect((await noticesFor('adviser')).pta.collected_count).toBe(before.collected_count);
  expect((await noticesFor('learner')).pta.my_balances).toMatchObject([{ balance: 0 }]);
});

it('shows what is not yet approved to the staff only, and nothing to those without payments', async () => {
  school.server.db.run("UPDATE payment_categories SET status = 'pending' WHERE id = 1");
  expect((await noticesFor('parent')).workspace.categories).toHaveLength(1);
  expect((await noticesFor('principal')).workspace.categories).toHaveLength(2);
  const asLibrarian = await school.signIn('librarian');
  expect((await asLibrarian('GET', '/payments')).status).toBe(403);
  expect((await asLibrarian('GET', '/payments?summary=1')).data.categories).toEqual([]);
});

it('receives a payment once, whoever records it a second time', async () => {
  const asAdviser = await school.signIn('adviser');
  const { notice, learner } = await unpaidLearner(asAdviser, 'School ID and lanyard');
  const path = `/payments/${notice.id}/collections`;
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
  expect((await asAdviser('POST', path, body)).errors).toHaveProperty('parent_id');
  const held = (await asAdviser('POST', path, { ...body, parent_id: parent })).data;
  expect(held).toMatchObject({ payment_status: 'pending_remittance', custody_status: 'teacher_held' });

  const remittance = {
    collection_ids: [held.id],
    remittance_date: '2026-10-06',
    remittance_method: 'cash',
  };
  const asTeacher = await school.signIn('teacher');
  expect((await asTeacher('POST', '/payments/remittances', remittance)).status).toBe(422);
  const sent = (await asAdviser('POST', '/payments/remittances', remittance)).data;
  expect(sent.total_amount).toBe(250);
  expect((await asAdviser('POST', '/payments/remittances', remittance)).status).toBe(422);
  const review = `/payments/remittances/${sent.id}/review`;
  expect((await asAdviser('POST', review, { decision: 'approve' })).status).toBe(403);

  await asTreasurer('POST', review, { decision: 'reject' });
  const again = (await asAdviser('POST', '/payments/remittances', remittance)).data;
  await asTreasurer('POST', `/payments/remittances/${again.id}/review`, { decision: 'approve' });
  const stored = noticeIn(await workspaceFor(asAdviser), 'PTA contribution').collections;
  expect(stored?.find(({ id }) => id === held.id)).toMatchObject({ payment_status: 'official_paid' });
});

/** The smallest file that counts as a JPEG. */
const photo = () =>
  new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'receipt.jpg', { type: 'image/jpeg' });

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
  const owing = students.find(({ id }) => !notice.collections?.some((payment) => payment.student_id === id));
  const lines: [number, number, string][] = [[notice.id, owing?.id ?? 0, '120.00']];
  const post = (form: FormData) => asParent('POST', '/payments/submissions', form);
  expect((await post(claimOf(lines, '120.00'))).errors).toHaveProperty('receipt_image');
  expect((await post(claimOf(lines, '120.50', photo()))).status).toBe(422);
  const page = new File(['<html><script>alert(1)</script>'], 'receipt.jpg', { type: 'image/jpeg' });
  expect((await post(claimOf(lines, '120.00', page))).status).toBe(422);
  expect((await post(claimOf([[notice.id, 1_000, '120.00']], '120.00', photo()))).status).toBe(422);

  const claim = (await post(claimOf(lines, '120.00', photo()))).data;
  expect(claim).toMatchObject({ status: 'pending', total_amount: 120, has_evidence: true });
  const asPrincipal = await school.signIn('principal');
  const review = `/payments/submissions/${claim.id}/review`;
  expect((await asParent('POST', review, { decision: 'approve' })).status).toBe(403);
  expect((await asPrincipal('POST', review, { decision: 'approve' })).data.status).toBe('verified');
  expect((await asPrincipal('POST', review, { decision: 'approve' })).status).toBe(422);
  const after = noticeIn(await workspaceFor(asParent), 'School ID and lanyard');
  expect(after.my_balances?.every(({ balance }) => balance === 0)).toBe(true);

  const receipt = await school.send('GET', `/payments/receipts/${claim.system_receipt_number}`);
  expect(receipt.data).toMatchObject({ amount: 120, status: 'verified', lines: [{ amount: 120 }] });
  expect(JSON.stringify(receipt)).not.toMatch(/Dela Cruz|1082\d{8}/);
});

it('issues a package to the chosen class, and nothing outside of it', async () => {
  const asAdviser = await school.signIn('adviser');
  const { creator_sections } = await workspaceFor(asAdviser);
  const own = creator_sections.find(({ name }) => name === 'Sampaguita')?.id ?? 0;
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
  expect((await asAdviser('POST', '/payments/packages', { ...sent, section_ids: [own, 1] })).status).toBe(
    422,
  );
  expect((await asAdviser('POST', '/payments/packages', { ...sent, category_type: 'gpta' })).status).toBe(
    403,
  );
  expect((await (await school.signIn('parent'))('POST', '/payments/packages', sent)).status).toBe(403);
});

it('never loses or makes a centavo, whatever is recorded, corrected, remitted and reviewed', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const asTreasurer = await school.signIn('treasurer');
  db.run('DELETE FROM payments');
  const { students, parents, categories } = await workspaceFor(asAdviser);
  let seed = 41;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const entered = new Map<number, number>();
  const held = () =>
    db.all<{ id: number }>("SELECT id FROM payments WHERE custody = 'teacher_held' AND archived_at IS NULL");
  for (let turn = 0; turn < 250; turn++) {
    const learner = students[random(students.length)]?.id ?? 0;
    const notice = categories[random(categories.length)];
    const centavos = 1 + random(9_000);
    const [open] = held();
    const choice = random(10);
    if (choice < 7) {
      const { status, data } = await asAdviser('POST', `/payments/${notice?.id}/collections`, {
        ...paid(learner, { amount_paid: (centavos / 100).toFixed(2) }),
        parent_id: parents.find(({ student_id }) => student_id === learner)?.id,
      });
      if (status === 200) entered.set(data.id, centavos);
    } else if (choice === 7 && open) {
      const change = { ...paid(0), amount_paid: centavos / 100 };
      const { status } = await asAdviser('PUT', `/payments/collections/${open.id}`, change);
      if (status === 200) entered.set(open.id, centavos);
    } else if (open) {
      const body = { remittance_date: '2026-10-06', remittance_method: 'cash' };
      const ids = held()
        .map(({ id }) => id)
        .slice(0, 1 + random(4));
      const sent = (await asAdviser('POST', '/payments/remittances', { ...body, collection_ids: ids })).data;
      const decision = random(3) ? 'approve' : 'reject';
      await asTreasurer('POST', `/payments/remittances/${sent.id}/review`, { decision });
    }
  }
  const sum = [...entered.values()].reduce((total, centavos) => total + centavos, 0);
  const after = await workspaceFor(asAdviser);
  const shown = after.categories.reduce(
    (total, notice) =>
      total +
      Math.round(100 * (Number(notice.collected_total) + Number(notice.teacher_held_total))) +
      Math.round(100 * Number(notice.remittance_pending_total)),
    0,
  );
  expect(entered.size).toBeGreaterThan(50);
  expect(shown).toBe(sum);
  expect(db.get('SELECT SUM(amount) AS sum FROM payments')).toEqual({ sum });
});
