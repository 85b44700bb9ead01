import type { PaymentCollection, PaymentNotice } from '../../src/payments/records.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { idList, listedName, type SectionRow, sectionRows } from '../directory/reach.ts';
import { approvesAsTreasurer, type PaymentAccess, rightsOn } from './access.ts';
import { type Category, sectionsOfCategories, versionOf } from './ledger.ts';
import { type Payer, payerOf } from './members.ts';
import { isHeldBy, type PaidAmount, type Reader } from './storedPayments.ts';

/**
 * The notices of the year that concern one of the sections in view, those that wait for the reader as treasurer, and
 * those that the reader has written or paid: a family keeps its receipts when the learner changes the class. Who holds
 * cash hands it over, also without any class by now.
 */
export function visibleCategories(
  { db, viewer }: Call,
  access: PaymentAccess,
  shown: SectionRow[],
  sections: Map<number, number[]>,
): Category[] {
  const inView = new Set(shown.map(({ id }) => id));
  const paidOrHeld = new Set(
    db
      .all<{ id: number }>(
        `SELECT category_id AS id FROM payments WHERE archived_at IS NULL
           AND (learner_id IN (SELECT value FROM json_each(?)) OR (custody = 'teacher_held' AND collected_by = ?))`,
        [idList(access.learners ?? []), viewer.account.id],
      )
      .map(({ id }) => id),
  );
  return db
    .all<Category>(
      `SELECT * FROM payment_categories WHERE school_id = ? AND school_year_id = ? AND status <> 'archived'
       ORDER BY created_at DESC, id`,
      [viewer.school_id, viewer.school_year_id],
    )
    .filter((category) => {
      const isPending = category.status === 'pending';
      const isConcerned =
        category.created_by === viewer.account.id || (isPending && approvesAsTreasurer(access, category));
      // A corrected notice waits for its approval anew, and its receipts stay in sight.
      if (isConcerned || paidOrHeld.has(category.id)) return true;
      if (access.isFamily && isPending) return false;
      return (sections.get(category.id) ?? []).some((section) => inView.has(section));
    });
}

/** By learner. */
type Places = Map<number, number>;

type Given<Payment> = {
  places: Places;
  category: Category;
  sections: number[];
  members: Payer[];
  /** The sections in view. */
  shown: Set<number>;
  payments: Payment[];
  /** How a payment is listed; without it the notice has its figures only. */
  listed?: (payment: Payment, reader: Omit<Reader, 'isFamily'>) => PaymentCollection;
};

/** The notices in view, with what came in and what is still owed. */
export function noticesOf<Payment extends PaidAmount>(
  call: Call,
  access: PaymentAccess,
  shown: SectionRow[],
  members: Payer[],
  all: Payment[],
  listed?: Given<Payment>['listed'],
): PaymentNotice[] {
  const payments = groupedBy(all, ({ category_id }) => category_id);
  const sections = sectionsOfCategories(call);
  const inView = new Set(access.isFamily ? [] : shown.map(({ id }) => id));
  const places = access.isFamily ? new Map() : presentPlaces(call);
  return visibleCategories(call, access, shown, sections).map((category) =>
    noticeOf(call, access, {
      places,
      category,
      sections: sections.get(category.id) ?? [],
      members,
      shown: inView,
      payments: payments.get(category.id) ?? [],
      listed,
    }),
  );
}

function presentPlaces({ db, viewer }: Call): Places {
  type Place = { learner_id: number; section_id: number };
  const rows = manyRows<Place>(
    db,
    ['learner_id', 'section_id'],
    'SELECT learner_id, section_id FROM stays_now WHERE school_year_id = :year',
    { year: viewer.school_year_id },
  );
  return new Map(rows.map(({ learner_id, section_id }) => [learner_id, section_id]));
}

const pesos = (centavos: number) => centavos / 100;

function noticeOf<Payment extends PaidAmount>(
  call: Call,
  access: PaymentAccess,
  given: Given<Payment>,
): PaymentNotice {
  const { category, members, payments, listed } = given;
  const perFamily = Boolean(category.is_per_parent);
  const concerned = new Set(given.sections);
  const asked = members.filter(({ section_id }) => concerned.has(section_id));
  const charged = asked.filter(({ has_left }) => !has_left);
  const payers = new Map(charged.map((member) => [payerOf(member, perFamily), { official: 0, pending: 0 }]));
  const known = new Set((access.isFamily ? members : asked).map((member) => payerOf(member, perFamily)));
  // Who has paid in a class and moved on stays in its books, unless the next class is asked for the same.
  const countsWhereNow = ({ status, section_id, learner_id }: PaidAmount) => {
    const now = given.places.get(learner_id);
    return status === 'official_paid' && now !== undefined && now !== section_id && concerned.has(now);
  };
  const isOfClass = (payment: Payment) =>
    payment.section_id !== null && given.shown.has(payment.section_id) && !countsWhereNow(payment);
  const own = payments.filter(
    (payment) => known.has(payerOf(payment, perFamily)) || isOfClass(payment) || isHeldBy(call, payment),
  );
  const totals = { official: 0, teacher_held: 0, remittance_pending: 0 };
  for (const payment of own) {
    const isOfficial = payment.status === 'official_paid';
    totals[isOfficial ? 'official' : (payment.custody ?? 'teacher_held')] += payment.amount;
    const payer = payers.get(payerOf(payment, perFamily));
    if (payer) payer[isOfficial ? 'official' : 'pending'] += payment.amount;
  }
  const standings = [...payers.values()];
  // No family is told that it owes what nobody has approved yet.
  const due = access.isFamily && category.status === 'pending' ? 0 : category.amount;
  const owed = standings.reduce((sum, { official }) => sum + Math.max(0, due - official), 0);
  const paid = standings.filter(({ official }) => official >= category.amount).length;
  const partial = standings.filter(({ official }) => official > 0 && official < category.amount).length;
  const learners = new Set(members.map(({ learner_id }) => learner_id));
  const { section_ids, ...rights } = rightsOn(call, access, category, given.sections);
  return {
    ...describe(call, category),
    section_ids,
    ...(rights.can_manage && { other_sections: namesOfOthers(call, category, given.sections, section_ids) }),
    eligible_count: charged.length,
    eligible_parent_count: new Set(charged.map((member) => payerOf(member, true))).size,
    collected_count: paid,
    partial_count: partial,
    unpaid_count: standings.length - paid - partial,
    collected_total: pesos(totals.official),
    // What learners have paid who left since is no part of what the others owe.
    expected_total: pesos(totals.official + owed),
    teacher_held_total: pesos(totals.teacher_held),
    remittance_pending_total: pesos(totals.remittance_pending),
    ...rights,
    ...((rights.can_manage || rights.can_approve) && { version: versionOf(call, category) }),
    ...(access.isFamily && {
      my_balances: standings.map(({ official, pending }) => ({
        // Who has given the cash to a teacher owes it no more.
        balance: pesos(Math.max(0, due - official - pending)),
        official_balance: pesos(Math.max(0, due - official)),
        official_amount_paid: pesos(official),
        amount_paid: pesos(official),
        pending_remittance_amount: pesos(pending),
      })),
    }),
    ...(listed
      ? {
          collections: own.map((payment) =>
            listed(payment, {
              knowsLearner: learners.has(payment.learner_id) || isOfClass(payment) || isHeldBy(call, payment),
              collects: [payment.section_id, given.places.get(payment.learner_id)].some(
                (section) => section != null && access.collectsIn.has(section),
              ),
            }),
          ),
        }
      : !access.isFamily && {
          section_totals: totalsOfClasses(category, asked, own, countsWhereNow),
        }),
  };
}

/** Who has asked several classes, of which one has gone to a colleague, still changes and archives it for all of them. */
function namesOfOthers({ db }: Call, { category_type }: Category, sections: number[], known: number[]) {
  const others = category_type === 'gpta' ? [] : sections.filter((section) => !known.includes(section));
  return others.length > 0 ? sectionRows(db, others).map(listedName) : [];
}

/** What the register says of this contribution when it is narrowed to one class, for each of them. */
function totalsOfClasses(
  { amount, is_per_parent }: Category,
  asked: Payer[],
  payments: PaidAmount[],
  countsWhereNow: (payment: PaidAmount) => boolean,
): PaymentNotice['section_totals'] {
  const payer = (one: Payer | PaidAmount) => payerOf(one, Boolean(is_per_parent));
  const official = payments.filter(({ status }) => status === 'official_paid');
  const sumOf = (some: PaidAmount[] = []) => some.reduce((sum, payment) => sum + payment.amount, 0);
  const paid = new Map([...groupedBy(official, payer)].map(([key, own]) => [key, sumOf(own)]));
  const inClass = groupedBy(
    official.filter((payment) => !countsWhereNow(payment)),
    ({ section_id }) => section_id,
  );
  return [...groupedBy(asked, ({ section_id }) => section_id)].map(([section_id, members]) => {
    const known = new Set(members.map(payer));
    const charged = new Set(members.filter(({ has_left }) => !has_left).map(payer));
    let collected = sumOf(inClass.get(section_id)?.filter((payment) => !known.has(payer(payment))));
    for (const key of known) collected += paid.get(key) ?? 0;
    let owed = 0;
    for (const key of charged) owed += Math.max(0, amount - (paid.get(key) ?? 0));
    return { section_id, collected_total: pesos(collected), expected_total: pesos(collected + owed) };
  });
}

const groups: Record<string, string> = { classroom_project: 'classroom' };

function describe({ db }: Call, category: Category): PaymentNotice {
  const person = (id: number | null) =>
    id
      ? (db.get<{ id: number; name: string }>(
          'SELECT id, spoken_name AS name, firstname, middlename, lastname, suffix FROM users WHERE id = ?',
          [id],
        ) ?? null)
      : null;
  const { id, title, description, category_type, due_date, package_title, subgroup_title, status } = category;
  return {
    id,
    title,
    description,
    category_type,
    category_group: groups[category_type] ?? category_type,
    subject: category.subject_id
      ? (db.get<{ id: number; name: string }>('SELECT id, name FROM subjects WHERE id = ?', [
          category.subject_id,
        ]) ?? null)
      : null,
    amount: pesos(category.amount),
    due_date,
    is_per_parent: Boolean(category.is_per_parent),
    mandatory: Boolean(category.mandatory),
    status,
    package_title,
    subgroup_title,
    created_by: person(category.created_by),
    created_at: category.created_at,
    approved_by: person(category.approved_by),
    approved_at: category.approved_at,
  };
}
