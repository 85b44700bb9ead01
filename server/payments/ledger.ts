import { moneyText } from '../../src/payments/money.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { newSerialNumber } from '../core/serialNumber.ts';
import { versionOfStored } from '../core/version.ts';
import { idList } from '../directory/reach.ts';

/** The contributions as they are kept, and what may still be received for them. */
export type Category = {
  id: number;
  title: string;
  description: string | null;
  category_type: string;
  subject_id: number | null;
  amount: number;
  due_date: string | null;
  is_per_parent: number;
  mandatory: number;
  status: 'pending' | 'approved' | 'archived';
  package_title: string | null;
  subgroup_title: string | null;
  created_by: number | null;
  created_at: string | null;
  approved_by: number | null;
  approved_at: string | null;
};

/**
 * The family is the parent who was linked first, whom all siblings share. Where one parent alone is on record, it is the
 * first family that this parent has. A guardian stands for it only where there is neither mother nor father: an aunt may
 * care for the children of two families. A learner without any stands alone.
 */
export const familyOf = (learner: string) => `COALESCE(
  (SELECT MIN(f.parent_id) FROM family_links f
   WHERE f.learner_id = ${learner} AND f.relationship <> 'guardian' HAVING COUNT(*) > 1),
  (SELECT MIN(other.parent_id) FROM family_links f
   JOIN family_links child ON child.parent_id = f.parent_id AND child.relationship <> 'guardian'
   JOIN family_links other ON other.learner_id = child.learner_id AND other.relationship <> 'guardian'
   WHERE f.learner_id = ${learner} AND f.relationship <> 'guardian'),
  (SELECT MIN(f.parent_id) FROM family_links f WHERE f.learner_id = ${learner}))`;

/** In SQL: all who may belong to these families, as children of theirs or of the other parent. */
export const learnersAround = (families: string) =>
  `SELECT child.learner_id FROM family_links f JOIN family_links other ON other.learner_id = f.learner_id
   JOIN family_links child ON child.parent_id = other.parent_id WHERE f.parent_id IN (${families})`;

export const householdKey = (family: number | null) => (family ? `family:${family}` : null);

/** Who owes a contribution: the household what a family pays once, else the learner. */
export const payerKey = (perFamily: boolean, learner: number, family: number | null) =>
  (perFamily && householdKey(family)) || `student:${learner}`;

type Charge = Pick<Category, 'is_per_parent'>;

export function payerOf(db: Database, category: Charge, learner: number): string {
  const found = db.get<{ family: number | null }>(`SELECT ${familyOf('?1')} AS family`, [learner]);
  return payerKey(Boolean(category.is_per_parent), learner, found?.family ?? null);
}

export function requireCategory({ db, viewer }: Call, id: number): Category {
  const found = db.get<Category>(
    `SELECT * FROM payment_categories
     WHERE id = ? AND school_id = ? AND school_year_id = ? AND status <> 'archived'`,
    [id, viewer.school_id, viewer.school_year_id],
  );
  if (!found) throw notFound('This payment notice was not found.');
  return found;
}

/** Of what a contribution asks, and of whom; whether it is approved is another matter. */
export function versionOf({ db }: Pick<Call, 'db'>, category: Category): string {
  const { status, approved_by, approved_at, ...asked } = category;
  const sections = db.all(
    'SELECT section_id FROM payment_category_sections WHERE category_id = ? ORDER BY section_id',
    [category.id],
  );
  return versionOfStored([asked, sections]);
}

/** The sections that a contribution concerns, also those closed since; one of the whole school concerns them all. */
export function sectionsOfCategories({ db, viewer }: Call): Map<number, number[]> {
  const rows = manyRows<{ category_id: number; section_id: number }>(
    db,
    ['category_id', 'section_id'],
    `SELECT c.id AS category_id, s.id AS section_id FROM payment_categories c
     JOIN sections s ON s.school_id = c.school_id AND s.school_year_id = c.school_year_id
     WHERE c.school_id = :school AND c.school_year_id = :year AND (c.category_type = 'gpta'
       OR EXISTS (SELECT 1 FROM payment_category_sections p WHERE p.category_id = c.id AND p.section_id = s.id))`,
    { school: viewer.school_id, year: viewer.school_year_id },
  );
  const sections = new Map<number, number[]>();
  for (const { category_id, section_id } of rows) {
    const found = sections.get(category_id);
    if (found) found.push(section_id);
    else sections.set(category_id, [section_id]);
  }
  return sections;
}

/** The approved contributions of one section. */
export const categoriesOf = ({ db, viewer }: Call, section: number): Category[] =>
  db.all<Category>(
    `SELECT * FROM payment_categories c
     WHERE school_id = :school AND school_year_id = :year AND status = 'approved' AND (category_type = 'gpta'
       OR EXISTS (SELECT 1 FROM payment_category_sections p WHERE p.category_id = c.id AND p.section_id = :section))`,
    { school: viewer.school_id, year: viewer.school_year_id, section },
  );

export function sectionOf({ db, viewer }: Call, learner: number): number | undefined {
  return db.get<{ id: number }>(
    'SELECT section_id AS id FROM stays_now WHERE learner_id = ? AND school_year_id = ?',
    [learner, viewer.school_year_id],
  )?.id;
}

/** Who pays together with a learner: for a family's contribution the brothers and sisters. */
export function payersWith(db: Database, category: Charge, learner: number): string {
  const payers = category.is_per_parent
    ? db
        .all<{ id: number }>(
          `WITH own AS MATERIALIZED (SELECT ${familyOf('?1')} AS family)
           SELECT near.learner_id AS id FROM (${learnersAround('SELECT family FROM own')}) near, own
           WHERE ${familyOf('near.learner_id')} = own.family UNION SELECT ?1`,
          [learner],
        )
        .map(({ id }) => id)
    : [learner];
  return idList(payers);
}

/** What was received, whether or not it is official by now. */
function received(db: Database, category: Category, learner: number, except: number): number {
  const sum = db.get<{ total: number }>(
    `SELECT COALESCE(SUM(amount), 0) AS total FROM payments
     WHERE category_id = ? AND archived_at IS NULL AND id <> ? AND learner_id IN (SELECT value FROM json_each(?))`,
    [category.id, except, payersWith(db, category, learner)],
  );
  return sum?.total ?? 0;
}

export function officiallyPaid(db: Database, category: Category, learner: number): number {
  const sum = db.get<{ total: number }>(
    `SELECT COALESCE(SUM(amount), 0) AS total FROM payments WHERE category_id = ? AND archived_at IS NULL
       AND status = 'official_paid' AND learner_id IN (SELECT value FROM json_each(?))`,
    [category.id, payersWith(db, category, learner)],
  );
  return sum?.total ?? 0;
}

export const remainingBalance = (db: Database, category: Category, learner: number, except = 0) =>
  Math.max(0, category.amount - received(db, category, learner, except));

/** Refused when somebody has paid it meanwhile. */
export function requireBalance(
  db: Database,
  category: Category,
  learner: number,
  amount: number,
  except = 0,
): void {
  const remaining = remainingBalance(db, category, learner, except);
  if (amount <= remaining) return;
  throw invalid({
    amount_paid: [
      remaining > 0
        ? `Only ${moneyText(remaining)} remains for “${category.title}”.`
        : `“${category.title}” is already paid in full for this learner or family.`,
    ],
  });
}

export const receiptUrl = ({ site }: Pick<Call, 'site'>, receipt: string | null) =>
  receipt && `${site}/payments/receipt/${encodeURIComponent(receipt)}`;

type NewPayment = {
  category: Category;
  learner: number;
  parent?: number | null;
  amount: number;
  date: string;
  method: string;
  reference?: string | null;
  remarks?: string | null;
  claim?: number;
};

/** The money of the general association stays with who received it until its treasurer has it. */
export function addPayment(call: Call, payment: NewPayment): number {
  const { db, viewer, now } = call;
  const { category, learner, amount } = payment;
  requireBalance(db, category, learner, amount);
  const isHeld = category.category_type === 'gpta';
  return db.run(
    `INSERT INTO payments (category_id, learner_id, parent_id, amount, paid_on, status, custody, receipt, reference,
       method, remarks, collected_by, claim_id, recorded_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      category.id,
      learner,
      payment.parent ?? null,
      amount,
      payment.date,
      isHeld ? 'pending_remittance' : 'official_paid',
      isHeld ? 'teacher_held' : null,
      newSerialNumber('PAY', payment.date),
      payment.reference ?? null,
      payment.method,
      payment.remarks ?? null,
      viewer.account.id,
      payment.claim ?? null,
      now.toISOString(),
    ],
  ).id;
}
