import type {
  PaymentCollection,
  PaymentLearner,
  PaymentNotice,
  PaymentsWorkspace,
} from '../../src/payments/records.ts';
import { flag, id, optional, readFields, wholeNumber } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { designationsInForce } from '../directory/employment.ts';
import { idList, listedName, type SectionRow } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import {
  approvesAsTreasurer,
  governsPayments,
  isOfClass,
  type PaymentAccess,
  paymentAccess,
} from './access.ts';
import {
  type Category,
  familyOf,
  householdKey,
  payerKey,
  sectionsOfCategories,
  versionOf,
} from './ledger.ts';
import {
  collectionOf,
  isHeldBy,
  type PaidAmount,
  paidColumns,
  paymentColumns,
  type StoredPayment,
  storedPayments,
} from './storedPayments.ts';

type Member = {
  learner_id: number;
  section_id: number;
  name: string;
  spoken_name: string;
  lrn: string;
  section_name: string;
  family: number | null;
  kinds: string | null;
  photo: number;
  /** Who has left the school owes nothing more, but what was paid stays in the books. */
  has_left: number;
};

/** What the figures of a contribution follow from. */
const payerColumns = [...(['learner_id', 'section_id', 'family', 'has_left'] as const)];
type Payer = Pick<Member, (typeof payerColumns)[number]>;
const memberColumns = [
  ...payerColumns,
  ...(['name', 'spoken_name', 'lrn', 'section_name', 'kinds', 'photo'] as const),
];

/** Families see what they owe themselves, the staff what their classes have paid. */
export function paymentsWorkspace(call: Call): PaymentsWorkspace | { categories: PaymentNotice[] } {
  const { viewer, query } = call;
  const asked = readFields(query, {
    summary: optional(flag, false),
    grade_level: optional(wholeNumber(7, 12)),
    section_id: optional(id),
  });
  // The start page asks for everyone; whoever has no payments has no notices either.
  if (asked.summary && !viewer.flags.has('view_payments')) return { categories: [] };
  const access = paymentAccess(call);
  const shown = access.sections.filter(
    ({ id, grade_level }) =>
      (!asked.grade_level || grade_level === asked.grade_level) &&
      (!asked.section_id || id === asked.section_id),
  );
  if (asked.summary) {
    const payers = membersOf(call, payerColumns, shown, access.learners);
    const payments = paymentsOf(call, paidColumns, payers, access.isFamily ? [] : shown);
    return { categories: noticesOf(call, access, shown, payers, payments) };
  }
  const everyone = membersOf(call, memberColumns, shown, access.learners);
  const members = everyone.filter(({ has_left }) => !has_left);
  const payments = paymentsOf(call, paymentColumns, everyone, access.isFamily ? [] : shown);
  const categories = noticesOf(call, access, shown, everyone, payments, (payment, knowsLearner) =>
    collectionOf(call, payment, { isFamily: access.isFamily, knowsLearner }),
  );
  const households = new Map(members.map((member) => [payerOf(member, true), member.kinds]));
  const manages = governsPayments(viewer);
  return {
    sections: access.sections.map(sectionOf),
    categories,
    students: members.map(learnerOf),
    parents: parentsOf(call, members),
    creator_sections: access.asksIn.map(sectionOf),
    creator_subjects: subjectsOf(call),
    designated_collector_ids: manages ? collectorsOf(call) : [],
    collector_candidates: manages ? candidatesOf(call) : [],
    family_stats: {
      families: households.size,
      single_parent_families: [...households.values()].filter((kinds) => kindOf(kinds) === 'single_parent')
        .length,
      students_with_guardian: members.filter(({ kinds }) => kinds?.includes('guardian')).length,
    },
    can_create: access.asksIn.length > 0,
    can_manage_collectors: manages,
    can_filter_scope: !access.isFamily && access.sections.length > 1,
    is_family: access.isFamily,
  };
}

const sectionOf = (section: SectionRow) => ({
  id: section.id,
  name: listedName(section),
  grade_level: section.grade_level,
  base_name: section.base_name,
});

/**
 * The notices of the year that concern one of the sections in view, those that wait for the reader as treasurer, and
 * those that the reader has written or paid: a family keeps its receipts when the learner changes the class.
 */
export function visibleCategories(
  { db, viewer }: Call,
  access: PaymentAccess,
  shown: SectionRow[],
  sections: Map<number, number[]>,
): Category[] {
  const inView = new Set(shown.map(({ id }) => id));
  const paid = new Set(
    db
      .all<{ id: number }>(
        `SELECT category_id AS id FROM payments
         WHERE archived_at IS NULL AND learner_id IN (SELECT value FROM json_each(?))`,
        [idList(access.learners ?? [])],
      )
      .map(({ id }) => id),
  );
  return db
    .all<Category>(
      `SELECT * FROM payment_categories WHERE school_id = ? AND school_year_id = ? AND status <> 'archived'
       ORDER BY created_at DESC, id DESC`,
      [viewer.school_id, viewer.school_year_id],
    )
    .filter((category) => {
      const isPending = category.status === 'pending';
      const isConcerned =
        category.created_by === viewer.account.id || (isPending && approvesAsTreasurer(access, category));
      if (access.isFamily && isPending && !isConcerned) return false;
      return (
        isConcerned ||
        paid.has(category.id) ||
        (sections.get(category.id) ?? []).some((section) => inView.has(section))
      );
    });
}

function membersOf<Column extends keyof Member>(
  { db }: Call,
  columns: Column[],
  sections: SectionRow[],
  only: number[] | null,
): Pick<Member, Column>[] {
  return manyRows<Pick<Member, Column>>(
    db,
    columns,
    `SELECT e.learner_id, e.section_id, l.list_name AS name, l.spoken_name, l.lrn, s.section_name,
       ${familyOf('e.learner_id')} AS family,
       (SELECT group_concat(f.relationship) FROM family_links f WHERE f.learner_id = e.learner_id) AS kinds,
       ${hasPhoto()} AS photo,
       e.has_left
     FROM class_places e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections))
       ${only ? 'AND e.learner_id IN (SELECT value FROM json_each(:only))' : ''}
     ORDER BY l.lastname, l.firstname, l.id`,
    { sections: idList(sections.map(({ id }) => id)), ...(only && { only: idList(only) }) },
  );
}

/**
 * What was paid for these learners and for their brothers and sisters in other classes, in these sections by learners
 * who have moved since, and the cash that the reader holds.
 */
function paymentsOf<Column extends keyof StoredPayment>(
  { db, viewer }: Call,
  columns: Column[],
  members: Payer[],
  sections: SectionRow[],
): Pick<StoredPayment, Column>[] {
  return storedPayments(
    db,
    columns,
    `p.learner_id IN (SELECT value FROM json_each(:learners)
       UNION SELECT learner_id FROM family_links WHERE parent_id IN (SELECT value FROM json_each(:families)))
     OR p.section_id IN (SELECT value FROM json_each(:sections))
     OR p.id IN (SELECT id FROM payments WHERE custody = 'teacher_held' AND collected_by = :viewer)`,
    {
      learners: idList(members.map(({ learner_id }) => learner_id)),
      families: idList([...new Set(members.flatMap(({ family }) => family ?? []))]),
      sections: idList(sections.map(({ id }) => id)),
      viewer: viewer.account.id,
    },
  );
}

const payerOf = ({ learner_id, family }: Pick<Member, 'learner_id' | 'family'>, perFamily: boolean) =>
  payerKey(perFamily, learner_id, family);

type Given<Payment> = {
  category: Category;
  sections: number[];
  members: Payer[];
  /** The sections in view. */
  shown: Set<number>;
  payments: Payment[];
  /** How a payment is listed; without it the notice has its figures only. */
  listed?: (payment: Payment, knowsLearner: boolean) => PaymentCollection;
};

function noticesOf<Payment extends PaidAmount>(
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
  return visibleCategories(call, access, shown, sections).map((category) =>
    noticeOf(call, access, {
      category,
      sections: sections.get(category.id) ?? [],
      members,
      shown: inView,
      payments: payments.get(category.id) ?? [],
      listed,
    }),
  );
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
  // Who has paid in a class and moved on stays in its books.
  const isOfClass = ({ section_id }: Payment) => section_id !== null && given.shown.has(section_id);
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
  const owed = standings.reduce((sum, { official }) => sum + Math.max(0, category.amount - official), 0);
  const paid = standings.filter(({ official }) => official >= category.amount).length;
  const partial = standings.filter(({ official }) => official > 0 && official < category.amount).length;
  const learners = new Set(members.map(({ learner_id }) => learner_id));
  const { section_ids, ...rights } = rightsOn(call, access, category, given.sections);
  return {
    ...describe(call, category),
    section_ids,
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
      my_balances: standings.map(({ official, pending }) => {
        const balance = pesos(Math.max(0, category.amount - official));
        return {
          balance,
          official_balance: balance,
          official_amount_paid: pesos(official),
          amount_paid: pesos(official),
          pending_remittance_amount: pesos(pending),
        };
      }),
    }),
    ...(listed && {
      collections: own.map((payment) =>
        listed(payment, learners.has(payment.learner_id) || isOfClass(payment) || isHeldBy(call, payment)),
      ),
    }),
  };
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

/** What the reader may do with a contribution. */
export function rightsOn({ viewer }: Call, access: PaymentAccess, category: Category, sections: number[]) {
  const { isFamily, isOffice, collectsIn, advises } = access;
  const visible = new Set([...access.sections, ...access.asksIn].map(({ id }) => id));
  const open = new Set(access.sections.filter(({ is_active }) => is_active).map(({ id }) => id));
  const section_ids = sections.filter((section) => visible.has(section));
  const isOwn = category.created_by === viewer.account.id;
  const ofOwnClass = sections.length > 0 && sections.every((section) => advises.has(section));
  const mayApprove =
    governsPayments(viewer) || (ofOwnClass && isOfClass(category)) || approvesAsTreasurer(access, category);
  return {
    section_ids,
    can_approve: category.status === 'pending' && mayApprove,
    can_manage: isOffice || isOwn,
    can_collect:
      !isFamily &&
      category.status === 'approved' &&
      sections.some((section) => open.has(section) && collectsIn.has(section)),
  };
}

function kindOf(kinds: string | null): PaymentLearner['household_kind'] {
  const parents = (kinds ?? '').split(',').filter((kind) => kind === 'mother' || kind === 'father').length;
  if (parents > 1) return 'parents';
  return parents === 1 ? 'single_parent' : kinds ? 'guardian' : null;
}

const learnerOf = (member: Member): PaymentLearner => ({
  id: member.learner_id,
  name: member.name,
  spoken_name: member.spoken_name,
  lrn: member.lrn,
  section_id: member.section_id,
  section_name: member.section_name,
  household_key: householdKey(member.family),
  household_kind: kindOf(member.kinds),
  profile_photo_ready: Boolean(member.photo),
});

function parentsOf({ db }: Call, members: Member[]): PaymentsWorkspace['parents'] {
  return manyRows<{ id: number; student_id: number; name: string; relationship: string }>(
    db,
    ['id', 'student_id', 'name', 'relationship'],
    `SELECT p.id, f.learner_id AS student_id, p.spoken_name AS name, f.relationship
     FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE p.is_active = 1 AND f.learner_id IN (SELECT value FROM json_each(:learners)) ORDER BY p.lastname, f.id`,
    { learners: idList(members.map(({ learner_id }) => learner_id)) },
  ).map((link) => ({ ...link, is_guardian: link.relationship === 'guardian' }));
}

function subjectsOf({ db, viewer }: Call): PaymentsWorkspace['creator_subjects'] {
  if (!viewer.account.teacher_id || viewer.viewerMode !== 'staff') return [];
  return db.all(
    `SELECT DISTINCT b.id, b.code, b.name FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
     JOIN sections s ON s.id = l.section_id WHERE l.teacher_id = ? AND s.school_year_id = ? ORDER BY b.name`,
    [viewer.account.teacher_id, viewer.school_year_id],
  );
}

export function collectorsOf({ db, viewer }: Call): number[] {
  return db
    .all<{ id: number }>(
      `SELECT user_id AS id FROM payment_collectors WHERE school_id = ? AND school_year_id = ?
       ORDER BY user_id`,
      [viewer.school_id, viewer.school_year_id],
    )
    .map(({ id }) => id);
}

export function candidatesOf({ db, viewer }: Call): PaymentsWorkspace['collector_candidates'] {
  return db.all(
    `SELECT u.id, t.list_name AS name, t.employee_id, COALESCE(${designationsInForce}, t.position)
       AS designation
     FROM users u JOIN teachers t ON t.id = u.teacher_id
     WHERE t.school_id = ? AND u.is_active = 1 AND t.is_active = 1 ORDER BY t.lastname, t.firstname`,
    [viewer.school_id],
  );
}
