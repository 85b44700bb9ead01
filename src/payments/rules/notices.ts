import { finderOf } from '@/app/textSearch';
import { type Centavos, centavosOf, shareOf, sumOf } from '../money';
import { expectedOf, heldCash, payerCount } from '../payers';
import type {
  PaymentCategoryGroup,
  PaymentCollection,
  PaymentNotice,
  PaymentsWorkspace,
  ReceiptClaim,
} from '../records';
import { familyDues } from './households';
import { categoryGroups, groupOf, isOfficial } from './labels';

export type NoticeFilters = { grade: string; section: string; category: string; search: string };

export function filteredNotices(
  { categories, sections }: Pick<PaymentsWorkspace, 'categories' | 'sections'>,
  { grade, section, category, search }: NoticeFilters,
): PaymentNotice[] {
  const ofGrade = sections.filter(({ grade_level }) => String(grade_level) === grade).map(({ id }) => id);
  const matches = finderOf(search);
  return categories.filter((notice) => {
    const { section_ids = [], title, description, created_by } = notice;
    return (
      (!section || section_ids.includes(Number(section))) &&
      (!grade || ofGrade.some((id) => section_ids.includes(id))) &&
      matches(title, description, created_by?.name) &&
      (!category || groupOf(notice) === category)
    );
  });
}

/** The names of the classes that a contribution asks, as far as the reader may know them. */
export function classesAsked(
  { section_ids, other_sections = [] }: PaymentNotice,
  { sections, creator_sections }: Pick<PaymentsWorkspace, 'sections' | 'creator_sections'>,
): string[] {
  // A treasurer decides on notices for classes of which the page shows no payments.
  const known = new Map([...sections, ...creator_sections].map(({ id, name }) => [id, name]));
  const inView = [...known].filter(([id]) => section_ids?.includes(id)).map(([, name]) => name);
  return [...inView, ...other_sections];
}

export const isApproved = ({ status }: PaymentNotice) => status === 'approved';

/** For what this account may send in a receipt: families for what they owe, the staff for what they collect. */
export const claimableNotices = ({
  categories,
  is_family,
}: Pick<PaymentsWorkspace, 'categories' | 'is_family'>): PaymentNotice[] =>
  categories.filter((notice) => isApproved(notice) && (is_family || notice.can_collect));

/** What a receipt is offered for: of what a family is asked for, the part that is open, unless it has paid all of it. */
export function offeredNotices(
  workspace: Pick<PaymentsWorkspace, 'categories' | 'is_family' | 'students'>,
): PaymentNotice[] {
  const notices = claimableNotices(workspace);
  if (!workspace.is_family) return notices;
  const open = notices.filter((notice) => familyDues(notice, workspace.students).length > 0);
  return open.length > 0 ? open : notices;
}

/** The part of the payers who have paid, from 0 to 1. */
export const paidShare = (notice: PaymentNotice): number =>
  payerCount(notice) ? Math.min(1, (notice.collected_count ?? 0) / payerCount(notice)) : 0;

export type ContributionPackage = {
  key: string;
  title: string;
  type: string;
  items: PaymentNotice[];
};

export const packageKey = ({ category_type, package_title }: PaymentNotice) =>
  `${category_type}:${package_title}`;

/** The approved notices that were issued together. */
export function contributionPackages(notices: readonly PaymentNotice[]): ContributionPackage[] {
  const packages = new Map<string, ContributionPackage>();
  for (const notice of notices) {
    if (!notice.package_title || !isApproved(notice)) continue;
    const key = packageKey(notice);
    const found = packages.get(key);
    if (found) found.items.push(notice);
    else {
      const { package_title: title, category_type } = notice;
      packages.set(key, { key, title, type: category_type ?? '', items: [notice] });
    }
  }
  return [...packages.values()];
}

export const isCollectable = ({ items }: ContributionPackage) =>
  items.every(({ can_collect }) => can_collect);

/** A payment with the notice that it belongs to. */
export type NoticePayment = PaymentCollection & { notice: PaymentNotice };

export const paymentsOfAll = (notices: readonly PaymentNotice[]): NoticePayment[] =>
  notices
    .filter(isApproved)
    .flatMap((notice) => (notice.collections ?? []).map((payment) => ({ ...payment, notice })));

/** The cash that this account holds and may hand to the treasurer. */
export const remittablePayments = (notices: readonly PaymentNotice[]) =>
  paymentsOfAll(notices).filter(
    ({ can_remit, payment_status, custody_status }) =>
      can_remit && payment_status === 'pending_remittance' && custody_status === 'teacher_held',
  );

export const unreceipted = ({ receipt_unreceipted_amount, amount }: PaymentCollection): Centavos =>
  centavosOf(receipt_unreceipted_amount ?? amount);

/** Whether another paper receipt would take the place of those that cover all of the payment. */
export const replacesReceipt = (payment: PaymentCollection): boolean =>
  unreceipted(payment) === 0 && payment.receipt_evidence?.is_own === true;

/** The most that a further paper receipt may cover of it. */
export const receiptable = (payment: PaymentCollection): Centavos =>
  replacesReceipt(payment) ? centavosOf(payment.amount) : unreceipted(payment);

/** Official payments to which this account, as their collector, may attach a paper receipt; those without one first. */
export const receiptablePayments = (notices: readonly PaymentNotice[]) =>
  paymentsOfAll(notices)
    .filter((payment) => payment.notice.can_collect && isOfficial(payment) && receiptable(payment) > 0)
    .sort((one, other) => Number(replacesReceipt(one)) - Number(replacesReceipt(other)));

export type GroupSummary = {
  key: PaymentCategoryGroup;
  label: string;
  notices: PaymentNotice[];
  expected: Centavos;
  paid: Centavos;
  /** The part of `paid` that isn't official yet. */
  held: Centavos;
  balance: Centavos;
  /** In percent; null when nothing is expected. */
  completion: number | null;
};

export function groupSummaries(notices: readonly PaymentNotice[]): GroupSummary[] {
  return categoryGroups.flatMap(({ key, label }) => {
    const ofGroup = notices.filter((notice) => groupOf(notice) === key);
    if (ofGroup.length === 0) return [];
    const expected = ofGroup.reduce((sum, notice) => sum + expectedOf(notice), 0);
    const paid = sumOf(ofGroup, ({ collected_total }) => collected_total);
    const held = ofGroup.reduce((sum, notice) => sum + heldCash(notice), 0);
    const balance = Math.max(0, expected - paid);
    const completion = shareOf(paid, expected);
    return [{ key, label, notices: ofGroup, expected, paid, held, balance, completion }];
  });
}

/** How many payers have paid, by who owes. */
export function obligationCounts(notices: readonly PaymentNotice[]) {
  const approved = notices.filter(isApproved);
  const count = (field: 'collected_count' | 'partial_count' | 'unpaid_count', perFamily?: boolean) =>
    approved
      .filter(({ is_per_parent }) => perFamily === undefined || Boolean(is_per_parent) === perFamily)
      .reduce((sum, notice) => sum + (notice[field] ?? 0), 0);
  return {
    paid: count('collected_count'),
    partial: count('partial_count'),
    unpaid: count('unpaid_count'),
    familyPaid: count('collected_count', true),
    familyUnpaid: count('unpaid_count', true),
    learnerPaid: count('collected_count', false),
    learnerUnpaid: count('unpaid_count', false),
  };
}

/** The claims that touch these notices, and the part of them that does. */
export function claimsOn(notices: readonly PaymentNotice[], claims: readonly ReceiptClaim[]) {
  const ids = new Set(notices.map(({ id }) => id));
  const touching = claims.filter(({ lines }) => lines.some((line) => ids.has(line.payment_category_id)));
  const lines = touching.flatMap((claim) =>
    claim.lines.filter(({ payment_category_id }) => ids.has(payment_category_id)),
  );
  return { claims: touching, claimed: sumOf(lines, ({ amount }) => amount) };
}
