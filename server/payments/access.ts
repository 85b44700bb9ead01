import { everyRole, roleOf } from '../app/roles.ts';
import { forbidden } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import type { Account, Standing } from '../core/viewer.ts';
import { maySitForParents } from '../directory/officers.ts';
import {
  advisorySections,
  learnerIdsOfFamily,
  officeSections,
  reachesSchool,
  type SectionRow,
  sectionsOfSchool,
  sectionsOnRecord,
  taughtSectionIds,
} from '../directory/reach.ts';
import type { Category } from './ledger.ts';

/** What a reader may see and do with the school's contributions. */
export type PaymentAccess = {
  isFamily: boolean;
  /** The principal's office and the disbursing officer answer for all of it. */
  isOffice: boolean;
  /** A parent who was elected to keep the association's money. */
  isTreasurer: boolean;
  /** The sections whose contributions are shown; the money of a closed one stays in the books. */
  sections: SectionRow[];
  /** Of a family or learner, the own; null for staff. */
  learners: number[] | null;
  /** Whose money this account answers for. */
  collectsIn: Set<number>;
  /** Where it may ask for some. */
  asksIn: SectionRow[];
  advises: Set<number>;
  /** Where it asks without naming a subject: as the adviser, or as an office for some classes. */
  asksForClass: Set<number>;
};

export function paymentAccess(call: Call): PaymentAccess {
  const { db, viewer } = call;
  if (!viewer.flags.has('view_payments')) throw forbidden('No payment records are linked to this account.');
  const past = { ofClosedToo: true };
  const inReach = sectionsOnRecord(db, viewer);
  const treasurer = isTreasurer(call);
  const all = () => sectionsOfSchool(db, viewer, past);
  const open = (sections: SectionRow[]) => sections.filter(({ is_active }) => is_active);
  if (viewer.viewerMode !== 'staff') {
    return {
      isFamily: true,
      isOffice: false,
      isTreasurer: treasurer,
      sections: inReach,
      learners: learnerIdsOfFamily(db, viewer),
      collectsIn: new Set(),
      asksIn: treasurer ? open(all()) : [],
      advises: new Set(),
      asksForClass: new Set(),
    };
  }
  const isOffice = isPaymentsOffice(viewer);
  const isCollector = Boolean(
    db.get('SELECT 1 FROM payment_collectors WHERE school_id = ? AND school_year_id = ? AND user_id = ?', [
      viewer.school_id,
      viewer.school_year_id,
      viewer.account.id,
    ]),
  );
  const advises = new Set(advisorySections(db, viewer, past).map(({ id }) => id));
  const own = new Set([...advises, ...taughtSectionIds(db, viewer, past)]);
  const office = new Set(officeSections(db, viewer, past).map(({ id }) => id));
  const sections = isCollector ? all() : inReach.filter(({ id }) => office.has(id) || own.has(id));
  // An office that is limited to some classes receives and asks for money there, as an adviser does.
  const ofOffice = viewer.capabilities.has('payments.read') ? office : [];
  const kept = new Set([...own, ...ofOffice]);
  return {
    isFamily: false,
    isOffice,
    isTreasurer: treasurer,
    sections,
    learners: null,
    collectsIn: isOffice || isCollector ? new Set(sections.map(({ id }) => id)) : kept,
    asksIn: open(isOffice || treasurer ? all() : sections.filter(({ id }) => kept.has(id))),
    advises,
    asksForClass: new Set([...advises, ...ofOffice]),
  };
}

const staffWithPayments = everyRole
  .filter((slug) => roleOf(slug).viewer === 'staff' && roleOf(slug).flags.includes('view_payments'))
  .map((slug) => `'${slug}'`);

/** In SQL: whether the account `u` has an office to which the payments are open. */
export const opensPayments = `(u.role IN (${staffWithPayments})
  OR EXISTS (SELECT 1 FROM json_each(u.roles) WHERE value IN (${staffWithPayments})))`;

/**
 * The treasurer of the general association, who accepts what teachers have collected: a parent, or a teacher as designate.
 * The money of a former year goes to the present treasurer, as soon as there is one.
 */
export const isTreasurer = (
  call: Call,
  { parent_id, teacher_id }: Pick<Account, 'parent_id' | 'teacher_id'> = call.viewer.account,
): boolean =>
  call.db.get(
    `WITH treasurers AS (
       SELECT o.body, o.person_id, y.is_current AND y.start_date > shown.start_date AS took_over
       FROM officers o JOIN school_years y ON y.id = o.school_year_id JOIN school_years shown ON shown.id = :year
       WHERE o.scope_id = :school AND o.position = 'treasurer' AND o.body IN ('gpta', 'gpta_faculty')
         AND (o.body = 'gpta_faculty' OR EXISTS (SELECT 1 FROM parents p WHERE p.id = o.person_id AND ${maySitForParents}))
         AND (y.id = shown.id OR took_over))
     SELECT 1 FROM treasurers WHERE took_over = (SELECT MAX(took_over) FROM treasurers)
       AND person_id = CASE body WHEN 'gpta' THEN :parent ELSE :teacher END`,
    {
      school: call.viewer.school_id,
      year: call.viewer.school_year_id,
      parent: parent_id,
      teacher: teacher_id,
    },
  ) !== undefined;

const isPaymentsOffice = (viewer: Standing): boolean =>
  viewer.viewerMode === 'staff' && reachesSchool(viewer) && viewer.capabilities.has('payments.read');

/** The head's office decides on the money of the whole school. */
export const governsPayments = (viewer: Standing): boolean =>
  isPaymentsOffice(viewer) && viewer.capabilities.has('governance.manage');

/**
 * Who receives money in all of these classes decides on a receipt that covers them. If a learner is in no class now, the
 * office does.
 */
export const receivesIn = (
  { isFamily, isOffice, collectsIn }: PaymentAccess,
  sections: readonly (number | null)[],
): boolean =>
  !isFamily &&
  sections.length > 0 &&
  sections.every((section) => (section === null ? isOffice : collectsIn.has(section)));

/** What one class asks of itself; its adviser may approve that. */
export const isOfClass = ({ category_type }: { category_type: string }): boolean =>
  category_type === 'classroom_project' || category_type === 'hrpta';

/** The treasurer approves what the parents' associations ask for; what a class asks is for its adviser. */
export const approvesAsTreasurer = (
  { isTreasurer }: Pick<PaymentAccess, 'isTreasurer'>,
  { category_type }: { category_type: string },
): boolean => isTreasurer && category_type !== 'classroom_project';

/** Who changes and archives a contribution, and takes back what was received for it by mistake. */
export const managesCategory = (
  { viewer }: Call,
  { isOffice }: Pick<PaymentAccess, 'isOffice'>,
  { created_by }: Pick<Category, 'created_by'>,
): boolean => isOffice || created_by === viewer.account.id;

/** What the reader may do with a contribution. */
export function rightsOn(call: Call, access: PaymentAccess, category: Category, sections: number[]) {
  const { viewer } = call;
  const { isFamily, collectsIn, advises, asksForClass } = access;
  const visible = new Set([...access.sections, ...access.asksIn].map(({ id }) => id));
  const open = new Set(access.sections.filter(({ is_active }) => is_active).map(({ id }) => id));
  const section_ids = sections.filter((section) => visible.has(section));
  const isOwn = category.created_by === viewer.account.id;
  // Who heads some classes needs nobody's approval there for the own requests, as their advisers don't.
  const answersFor = isOwn && viewer.capabilities.has('governance.manage') ? asksForClass : advises;
  const ofOwnClass = sections.length > 0 && sections.every((section) => answersFor.has(section));
  const mayApprove =
    governsPayments(viewer) || (ofOwnClass && isOfClass(category)) || approvesAsTreasurer(access, category);
  return {
    section_ids,
    can_approve: category.status === 'pending' && mayApprove,
    can_manage: managesCategory(call, access, category),
    can_collect:
      !isFamily &&
      category.status === 'approved' &&
      sections.some((section) => open.has(section) && collectsIn.has(section)),
  };
}
