import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { moneyText } from '../../src/payments/money.ts';
import type { ReceiptAnalysis } from '../../src/payments/records.ts';
import { invalid } from '../core/errors.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { type Category, payersWith } from './ledger.ts';

type Paid = { category_id: number; learner_id: number };
type PaperReceipt = Paid & { printed: string; number: string; is_by_hand: number };
/** `isWhole`: nothing stands behind its number. */
type Numbered = PaperReceipt & { key: string; isWhole: boolean };

/** Which paper receipts are on record by now, by the number that is printed on them. */
export function paperReceipts({ db, viewer }: Call): Map<string, Numbered[]> {
  const of = { school: viewer.school_id, year: viewer.school_year_id };
  return db.remembered(`paper receipts ${Object.values(of)}`, () => {
    const found = db.all<PaperReceipt>(
      `SELECT q.external_receipt_number AS printed, q.system_receipt_number AS number, n.category_id, n.learner_id,
         0 AS is_by_hand
       FROM payment_claims q JOIN payment_claim_lines n ON n.claim_id = q.id
       WHERE q.school_id = :school AND q.school_year_id = :year AND q.status <> 'rejected'
       UNION SELECT e.external_receipt_number, e.system_receipt_number, p.category_id, p.learner_id, 0
       FROM payment_evidence e JOIN payment_evidence_lines v ON v.evidence_id = e.id JOIN payments p ON p.id = v.payment_id
       JOIN payment_categories c ON c.id = p.category_id WHERE c.school_id = :school AND c.school_year_id = :year
         AND (p.claim_id IS NULL OR p.reference <> e.external_receipt_number)
       UNION SELECT p.reference, p.receipt, p.category_id, p.learner_id, 1 FROM payments p
       JOIN payment_categories c ON c.id = p.category_id WHERE c.school_id = :school AND c.school_year_id = :year
         AND p.reference IS NOT NULL AND p.claim_id IS NULL AND p.archived_at IS NULL`,
      of,
    );
    const numbered = found.flatMap((receipt) =>
      numbersIn(receipt.printed).map((key) => {
        return { ...receipt, key, isWhole: key === printedNumber(receipt.printed) };
      }),
    );
    return groupedBy(numbered, ({ key }) => key);
  });
}

/** Some note “partial” where the number belongs: that names no receipt. */
const hasNumber = (text: string) => /[1-9]/.test(text);

/** Some write “OR No. 0123” for 123. */
const printedNumber = (text: string) =>
  text
    .replace(/[^\p{L}\p{N}]/gu, '')
    .toUpperCase()
    .replace(/^(OR)?(NO)?0*(?=\d)/, '');

/** Whoever enters the rest of a receipt's sum writes the date behind its number: “78 Oct 5” may be 78. */
const numbersIn = (text: string) => {
  const words = text.split(/[^\p{L}\p{N}]+/u);
  return words
    .map((_, at) => words.slice(0, at + 1).join(' '))
    .filter(hasNumber)
    .map(printedNumber);
};

/**
 * Two receipt books may hold the same number, and one receipt may need two claims: the reviewer decides. Each class has a
 * book of its own, so what was entered by hand, or with a date, counts for the same payer and contribution alone. Behind an
 * accepted claim, the date says that it is the rest.
 */
export function analysisOf(
  { db }: Call,
  claim: { external_receipt_number: string; system_receipt_number: string; status: string },
  lines: (Paid & Pick<Category, 'is_per_parent'>)[],
  receipts: Map<string, Numbered[]>,
): ReceiptAnalysis | null {
  if (claim.status === 'rejected') return null;
  const same = (receipts.get(printedNumber(claim.external_receipt_number)) ?? []).filter(
    ({ number, isWhole }) =>
      number !== claim.system_receipt_number && (isWhole || claim.status === 'pending'),
  );
  const isAnyones = ({ isWhole, is_by_hand }: Numbered) => isWhole && !is_by_hand;
  // Every class has a number 17: families are looked up once for a line, not for each of these.
  const asked = lines
    .filter(({ category_id }) => same.some((one) => !isAnyones(one) && one.category_id === category_id))
    .flatMap((line) => {
      const payers: number[] = JSON.parse(payersWith(db, line, line.learner_id));
      return payers.map((learner) => `${line.category_id} ${learner}`);
    });
  const others = same.filter(
    (one) => isAnyones(one) || asked.includes(`${one.category_id} ${one.learner_id}`),
  );
  const method = 'The printed number was compared with the receipts on record. The photo was not read.';
  if (others.length === 0) return { risk: 'low', method, signals: [] };
  return {
    risk: 'high',
    method,
    signals: [
      {
        code: 'repeated_receipt_number',
        severity: 'high',
        label: 'This printed receipt number is on record already',
        detail: `See ${[...new Set(others.map(({ number }) => number))].join(', ')}, and make sure that no payment is counted twice.`,
      },
    ],
  };
}

type PaidPart = { amount: number; paid_on: string };

/**
 * What this paper receipt has paid already of a contribution, for the same learner or family. Whoever enters the rest of its sum
 * writes the date behind the number.
 */
export function paidWith(
  { db }: Call,
  category: Pick<Category, 'id' | 'is_per_parent'>,
  learner: number,
  number: string,
): PaidPart[] {
  if (!hasNumber(number)) return [];
  const paid = db.all<PaidPart & { payment: number; reference: string; is_own: number }>(
    `WITH paid AS (SELECT * FROM payments
       WHERE category_id = ? AND learner_id IN (SELECT value FROM json_each(?)) AND archived_at IS NULL)
     SELECT id AS payment, reference, amount, paid_on, 1 AS is_own FROM paid WHERE reference IS NOT NULL
     UNION ALL SELECT paid.id, e.external_receipt_number, v.amount, paid.paid_on, 0 FROM paid
     JOIN payment_evidence_lines v ON v.payment_id = paid.id JOIN payment_evidence e ON e.id = v.evidence_id`,
    [category.id, payersWith(db, category, learner)],
  );
  const same = paid.filter(({ reference }) => numbersIn(reference).includes(printedNumber(number)));
  // A payment may have its receipt's number, and its photo attached.
  const numbered = new Set(same.flatMap(({ payment, is_own }) => (is_own ? payment : [])));
  return same.filter(({ payment, is_own }) => is_own || !numbered.has(payment));
}

/** One paper receipt that is entered twice would count twice, and most contributions can't be taken back once paid. */
export function refuseEnteredAlready(
  call: Call,
  { category, learner }: { category: Category; learner: number },
  number: string | null,
  field: string,
): void {
  const [known] = number ? paidWith(call, category, learner, number) : [];
  if (!known) return;
  const whose = `this ${category.is_per_parent ? 'family' : 'learner'} and “${category.title}”`;
  const of = `${moneyText(known.amount)} of ${dateLabel(known.paid_on)}`;
  const text = `This receipt is on record already for ${whose}: ${of}. If yours is another one with that number, or this is the rest of its sum, enter the date behind the number.`;
  throw invalid({ [field]: [text] });
}
