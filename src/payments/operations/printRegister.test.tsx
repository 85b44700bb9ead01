/*
 * Prints registers into a frame and reads the finished page back: title, cells, signatures, and
 * the note on families. The rows come from registerRows, so the path from a notice and its
 * learners to the paper is covered as a whole.
 */
import { expect, test } from 'vitest';
import { printIntoFrame } from '@/papers/testPrintWindow';
import type { PaymentNotice } from '../records';
import { registerRows } from '../rules/register';
import { printPaymentRegister } from './printRegister';

const frame = printIntoFrame();

test('the register lists its payers by name; what people typed stays text', async () => {
  // Stands in for the title, the school, the section, the collector and a learner. Put into the
  // page as HTML, it would become an img element, which the test looks for at the end.
  const markup = '<img src=x> & "Co"';
  const notice: PaymentNotice = {
    id: 1,
    title: markup,
    amount: '300.00',
    status: 'approved',
    section_ids: [1],
    created_by: { id: 1, name: markup },
    collections: [
      { id: 1, student_id: 1, amount: '100.10', receipt: 'A-1', date: '2026-10-02' },
      { id: 2, student_id: 1, amount: '199.90', receipt: null, date: null },
    ],
  };
  // Ana has paid 100.10 + 199.90 = 300.00 and owes nothing; the other learner has no payment and
  // owes all of it.
  const learners = [
    { id: 1, name: 'Santos, Ana', lrn: '136728140001', section_id: 1 },
    { id: 2, name: markup, lrn: null, section_id: 1 },
  ];
  await printPaymentRegister(notice, registerRows(notice, learners), {
    school: { name: markup },
    sections: [markup],
    total: 46,
  });
  const page = frame().contentDocument;
  const texts = (selector: string) =>
    [...(page?.querySelectorAll(selector) ?? [])].map((part) => part.textContent);
  expect(page?.title).toBe(`${markup} — Payment Register`);
  expect(texts('.official-school, .slip-title p:last-child')).toEqual([markup, `${markup} · No due date`]);
  expect(page?.body.textContent).toContain('2 of 46 payer record(s)');
  // Rows are sorted by name, so the one that begins with "<" comes before Santos, against the
  // order given above.
  expect(texts('td')).toEqual([
    ...[markup, '—', 'unpaid', '₱0.00', '₱300.00', 'No payment'],
    ...['Santos, Ana', '136728140001', 'paid', '₱300.00', '₱0.00', 'A-1 · Oct 2, 2026; — · No due date'],
  ]);
  expect(page?.querySelector('img[src="x"]')).toBeNull();
  expect(texts('.signature .position')).toEqual(['Prepared by / Collector', 'Reviewed and approved by']);
});

test('the register says why what a family pays or owes stands there more than once', async () => {
  const paid: PaymentNotice = {
    ...{ id: 1, title: 'PTA', amount: '250.00', status: 'approved', is_per_parent: true, section_ids: [1] },
    collections: [{ id: 1, student_id: 1, household_key: 'family:9', amount: '250.00' }],
  };
  // Both children share the household of the one payment, which was recorded under the first.
  const learners = [1, 2].map((id) => ({
    id,
    name: `Child ${id}`,
    section_id: 1,
    household_key: 'family:9',
  }));
  const print = async (notice: PaymentNotice, shown = learners) => {
    await printPaymentRegister(notice, registerRows(notice, shown), { sections: [] });
    return frame().contentDocument?.body.textContent;
  };
  // The note is needed whether the family has paid or still owes. With only one of its children
  // shown, nothing stands there twice and the note is left out.
  expect(await print(paid)).toContain('counts once');
  expect(await print({ ...paid, collections: [] })).toContain('counts once');
  expect(await print(paid, learners.slice(0, 1))).not.toContain('counts once');
});
