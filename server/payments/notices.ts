import type { PaymentNotice } from '../../src/payments/api.ts';
import type { Routes } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { ownSections } from '../directory/ownSections.ts';
import { idList, learnerIdsOfFamily, type SectionRow, sectionsInReach } from '../directory/reach.ts';

export const paymentsRoutes: Routes = { 'GET /payments': listNotices };

type Category = {
  id: number;
  title: string;
  category_type: string;
  amount: number;
  due_date: string | null;
  is_per_parent: number;
  status: string;
};
/** The family is the parent who was linked first, whom all siblings share; without one the learner stands alone. */
type Member = { learner_id: number; family: number };
type Payment = Member & { category_id: number; amount: number };

const familyOf = (learner: string) =>
  `COALESCE((SELECT MIN(f.parent_id) FROM family_links f WHERE f.learner_id = ${learner}), -${learner})`;

/** Families see what they owe themselves, the staff what their classes have paid. */
function listNotices(call: Call): { categories: PaymentNotice[] } {
  const { db, viewer } = call;
  if (!viewer.flags.has('view_payments')) return { categories: [] };
  const isStaff = viewer.viewerMode === 'staff';
  const sections = isStaff ? ownSections(call) : sectionsInReach(db, viewer);
  const members = membersOf(db, sections, isStaff ? null : learnerIdsOfFamily(db, viewer));
  const payments = paymentsOf(db, members);
  const categories = db.all<Category>(
    `SELECT id, title, category_type, amount, due_date, is_per_parent, status FROM payment_categories
     WHERE school_id = ? AND school_year_id = ? ${isStaff ? '' : "AND status = 'approved'"} ORDER BY due_date, id`,
    [viewer.school_id, viewer.school_year_id],
  );
  return {
    categories: categories.map((category): PaymentNotice => {
      const paid = paidBy(category, members, payments);
      const notice = { ...category, is_per_parent: Boolean(category.is_per_parent) };
      if (!isStaff) {
        return {
          ...notice,
          my_balances: paid.map((sum) => ({ balance: Math.max(0, category.amount - sum) })),
        };
      }
      return {
        ...notice,
        section_ids: sections.map(({ id }) => id),
        collected_count: paid.filter((sum) => sum >= category.amount).length,
        eligible_count: paid.length,
        eligible_parent_count: new Set(members.map(({ family }) => family)).size,
        collected_total: paid.reduce((total, sum) => total + sum, 0),
      };
    }),
  };
}

function membersOf(db: Database, sections: SectionRow[], only: number[] | null): Member[] {
  return manyRows<Member>(
    db,
    ['learner_id', 'family'],
    `SELECT e.learner_id, ${familyOf('e.learner_id')} AS family FROM enrollments e
     WHERE e.is_active = 1 AND e.exit_type IS NULL AND e.section_id IN (SELECT value FROM json_each(:sections))
       ${only ? 'AND e.learner_id IN (SELECT value FROM json_each(:only))' : ''}`,
    { sections: idList(sections.map(({ id }) => id)), ...(only && { only: idList(only) }) },
  );
}

/** What was paid for these learners, and for their brothers and sisters in other classes. */
function paymentsOf(db: Database, members: Member[]): Payment[] {
  return manyRows<Payment>(
    db,
    ['learner_id', 'family', 'category_id', 'amount'],
    `SELECT p.learner_id, ${familyOf('p.learner_id')} AS family, p.category_id, p.amount FROM payments p
     WHERE p.learner_id IN (SELECT value FROM json_each(:learners)
       UNION SELECT learner_id FROM family_links WHERE parent_id IN (SELECT value FROM json_each(:families)))`,
    {
      learners: idList(members.map(({ learner_id }) => learner_id)),
      families: idList([...new Set(members.map(({ family }) => family))]),
    },
  );
}

/** The sum that each learner or, for a family's contribution, each family has paid. */
function paidBy({ id, is_per_parent }: Category, members: Member[], payments: Payment[]): number[] {
  const payer = is_per_parent ? 'family' : 'learner_id';
  const sums = new Map(members.map((member) => [member[payer], 0]));
  for (const payment of payments) {
    const before = sums.get(payment[payer]);
    if (payment.category_id === id && before !== undefined) sums.set(payment[payer], before + payment.amount);
  }
  return [...sums.values()];
}
