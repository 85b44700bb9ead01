import type { Call } from '../core/request.ts';
import { pathId } from '../core/request.ts';

/** Where the school year of a record stands that a request names. */
const yearOf = {
  notice: 'SELECT school_year_id AS id FROM payment_categories WHERE id = ?',
  payment: `SELECT c.school_year_id AS id FROM payments p JOIN payment_categories c ON c.id = p.category_id
    WHERE p.id = ?`,
  claim: 'SELECT school_year_id AS id FROM payment_claims WHERE id = ?',
  remittance: 'SELECT school_year_id AS id FROM payment_remittances WHERE id = ?',
  evidence: `SELECT c.school_year_id AS id FROM payment_evidence_lines v JOIN payments p ON p.id = v.payment_id
    JOIN payment_categories c ON c.id = p.category_id WHERE v.evidence_id = ?`,
  year: 'SELECT id FROM school_years WHERE id = ?',
};

/**
 * Only the lists are asked for by school year. Whatever concerns a record is answered in the year of that record, which
 * needn't be the present one.
 */
export const inYearOf =
  <Result>(
    record: keyof typeof yearOf,
    answer: (call: Call) => Result,
    named: (call: Call) => unknown = pathId,
  ) =>
  (call: Call): Result => {
    const year = call.db.get<{ id: number }>(yearOf[record], [Number(named(call)) || 0]);
    return answer(year ? { ...call, viewer: { ...call.viewer, school_year_id: year.id } } : call);
  };

/** For a new record, whose form says it. */
export const inYearOfForm = <Result>(answer: (call: Call) => Result) =>
  inYearOf('year', answer, ({ body }) => body.school_year_id);
