import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { moneyText } from '../../src/payments/money.ts';
import type { ReceiptAnalysis } from '../../src/payments/records.ts';
import { invalid } from '../core/errors.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { type Category, payersWith } from './ledger.ts';

type Paid = { category_id: number; learner_id: number };
/** Of one that was entered by hand, also what it has paid for whom. */
type PaperReceipt = { printed: string; number: string } & (Paid | { category_id: null; learner_id: null });

/** Which paper receipts are on record by now, by the number that is printed on them. */
export function paperReceipts({ db, viewer }: Call): Map<string, PaperReceipt[]> {
  const of = { school: viewer.school_id, year: viewer.school_year_id };
  return db.remembered(`paper receipts ${Object.values(of)}`, () => {
    const found = db.all<PaperReceipt>(
      `SELECT external_receipt_number AS printed, system_receipt_number AS number, NULL AS category_id, NULL AS learner_id
       FROM payment_claims WHERE school_id = :school AND school_year_id = :year AND status <> 'rejected'
       UNION SELECT e.external_receipt_number, e.system_receipt_number, NULL, NULL FROM payment_evidence e
       JOIN payment_evidence_lines v ON v.evidence_id = e.id JOIN payments p ON p.id = v.payment_id
       JOIN payment_categories c ON c.id = p.category_id WHERE c.school_id = :school AND c.school_year_id = :year
       UNION SELECT p.reference, p.receipt, p.category_id, p.learner_id FROM payments p
       JOIN payment_categories c ON c.id = p.category_id WHERE c.school_id = :school AND c.school_year_id = :year
         AND p.reference IS NOT NULL AND p.claim_id IS NULL AND p.archived_at IS NULL`,
      of,
    );
    return groupedBy(
      found.filter(({ printed }) => hasNumber(printed)),
      ({ printed }) => printedNumber(printed),
    );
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

const isSame = (number: string, other: string) => printedNumber(number) === printedNumber(other);

/**
 * Two receipt books may hold the same number, and one receipt may need two claims: the reviewer decides. Each class has a
 * book of its own, so what was entered by hand counts for the same payer and contribution alone.
 */
export function analysisOf(
  { db }: Call,
  claim: { external_receipt_number: string; system_receipt_number: string; status: string },
  lines: (Paid & Pick<Category, 'is_per_parent'>)[],
  receipts: Map<string, PaperReceipt[]>,
): ReceiptAnalysis | null {
  if (claim.status === 'rejected') return null;
  const same = receipts.get(printedNumber(claim.external_receipt_number)) ?? [];
  // Every class has a number 17: families are looked up once for a line, not for each of these.
  const asked = lines
    .filter(({ category_id }) => same.some((one) => one.category_id === category_id))
    .flatMap((line) => {
      const payers: number[] = JSON.parse(payersWith(db, line, line.learner_id));
      return payers.map((learner) => `${line.category_id} ${learner}`);
    });
  const others = same.filter(
    ({ number, category_id, learner_id }) =>
      number !== claim.system_receipt_number &&
      (category_id === null || asked.includes(`${category_id} ${learner_id}`)),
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
        detail: `See ${others.map(({ number }) => number).join(', ')}, and make sure that no payment is counted twice.`,
      },
    ],
  };
}

/**
 * What this paper receipt has paid already of a contribution, for the same learner or family. Whoever enters the rest of its sum
 * writes the date behind the number.
 */
export function paidWith(
  { db }: Call,
  category: Pick<Category, 'id' | 'is_per_parent'>,
  learner: number,
  number: string,
): { reference: string; amount: number; paid_on: string }[] {
  if (!hasNumber(number)) return [];
  const paid = db.all<{ reference: string; amount: number; paid_on: string }>(
    `SELECT reference, amount, paid_on FROM payments
     WHERE category_id = ? AND learner_id IN (SELECT value FROM json_each(?)) AND archived_at IS NULL
       AND reference IS NOT NULL`,
    [category.id, payersWith(db, category, learner)],
  );
  return paid.filter(({ reference }) => {
    const words = reference.split(/\s+/);
    return words.some((_, at) => isSame(words.slice(0, at + 1).join(' '), number));
  });
}

/** One paper receipt that is entered twice would count twice, and most contributions can't be taken back once paid. */
export function refuseEnteredAlready(
  call: Call,
  { category, learner }: { category: Category; learner: number },
  number: string | null,
  field: string,
): void {
  const known =
    number && paidWith(call, category, learner, number).find(({ reference }) => isSame(reference, number));
  if (!known) return;
  const whose = `this ${category.is_per_parent ? 'family' : 'learner'} and “${category.title}”`;
  const of = `${moneyText(known.amount)} of ${dateLabel(known.paid_on)}`;
  const text = `This receipt is on record already for ${whose}: ${of}. If yours is another one with that number, or this is the rest of its sum, enter the date behind the number.`;
  throw invalid({ [field]: [text] });
}
