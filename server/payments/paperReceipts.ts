import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { moneyText } from '../../src/payments/money.ts';
import type { ReceiptAnalysis } from '../../src/payments/records.ts';
import { invalid } from '../core/errors.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { type Category, payersWith } from './ledger.ts';

type PaperReceipt = { printed: string; number: string };

/** Which paper receipts are on record by now, by the number that is printed on them. */
export function paperReceipts({ db, viewer }: Call): Map<string, PaperReceipt[]> {
  const found = db.all<PaperReceipt>(
    `SELECT external_receipt_number AS printed, system_receipt_number AS number FROM payment_claims
     WHERE school_id = :school AND school_year_id = :year AND status <> 'rejected'
     UNION SELECT e.external_receipt_number, e.system_receipt_number FROM payment_evidence e
     JOIN payment_evidence_lines v ON v.evidence_id = e.id JOIN payments p ON p.id = v.payment_id
     JOIN payment_categories c ON c.id = p.category_id WHERE c.school_id = :school AND c.school_year_id = :year`,
    { school: viewer.school_id, year: viewer.school_year_id },
  );
  return groupedBy(found, ({ printed }) => printedNumber(printed));
}

/** Some write “OR No. 0123” for 123. */
const printedNumber = (text: string) =>
  text
    .replace(/[^\p{L}\p{N}]/gu, '')
    .toUpperCase()
    .replace(/^(OR)?(NO)?0*(?=\d)/, '');

/** Two receipt books may hold the same number, and one receipt may need two claims: the reviewer decides. */
export function analysisOf(
  claim: { external_receipt_number: string; system_receipt_number: string; status: string },
  receipts: Map<string, PaperReceipt[]>,
): ReceiptAnalysis | null {
  const others = (receipts.get(printedNumber(claim.external_receipt_number)) ?? []).filter(
    ({ number }) => number !== claim.system_receipt_number,
  );
  if (claim.status === 'rejected') return null;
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

type Paid = { category: Category; learner: number };

/** One paper receipt that is entered twice would count twice, and most contributions can't be taken back once paid. */
export function refuseEnteredAlready(
  { db }: Call,
  { category, learner }: Paid,
  number: string | null,
  field: string,
): void {
  if (!number) return;
  const paid = db.all<{ reference: string; amount: number; paid_on: string }>(
    `SELECT reference, amount, paid_on FROM payments
     WHERE category_id = ? AND learner_id IN (SELECT value FROM json_each(?)) AND archived_at IS NULL
       AND reference IS NOT NULL`,
    [category.id, payersWith(db, category, learner)],
  );
  const known = paid.find(({ reference }) => printedNumber(reference) === printedNumber(number));
  if (!known) return;
  const of = `${moneyText(known.amount)} of ${dateLabel(known.paid_on)}`;
  const text = `This receipt is on record already for this ${category.is_per_parent ? 'family' : 'learner'} and contribution: ${of}. If yours is another one with that number, enter its date behind the number.`;
  throw invalid({ [field]: [text] });
}
