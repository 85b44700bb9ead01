/*
 * Turns the codes in payment records into the words and colour tones that a reader sees, and holds
 * the choices and group names for payments. The pill functions test the known statuses in turn and
 * end in a fallback, so an unexpected status still gets a pill. Nothing here changes a record. The
 * test for an official payment is also used outside the labels, where a learner's paid amount is
 * added up.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import type { Choice } from '@/app/ui/ChoiceField';
import { titleCaseText } from '@/directory/recordRules';
import type {
  PaymentCategoryGroup,
  PaymentCategoryType,
  PaymentCollection,
  PaymentMethod,
  PaymentNotice,
  PaymentsWorkspace,
  ReceiptClaim,
  Remittance,
} from '../records';

type Tone = 'neutral' | 'success' | 'warning' | 'danger';
export type Pill = { text: string; tone: Tone };

export const typeChoices: Choice<PaymentCategoryType>[] = [
  { value: 'classroom_project', label: 'Classroom (Student) Payment' },
  { value: 'hrpta', label: 'HRPTA (Classroom) Payment' },
  { value: 'glpta', label: 'GLPTA Grade-Level Payment' },
  { value: 'gpta', label: 'GPTA General Contribution' },
];

export const methodChoices: Choice<PaymentMethod>[] = [
  { value: 'cash', label: 'Cash' },
  { value: 'gcash', label: 'GCash' },
  { value: 'maya', label: 'Maya' },
  { value: 'bank_transfer', label: 'Bank transfer' },
  { value: 'other', label: 'Other' },
];

/** In the order of the dashboard. */
export const categoryGroups: { key: PaymentCategoryGroup; label: string; filter: string }[] = [
  { key: 'gpta', label: 'GPTA General Contributions', filter: 'GPTA General Contributions' },
  { key: 'glpta', label: 'GLPTA Grade-Level Payments', filter: 'GLPTA Grade-Level Payments' },
  { key: 'hrpta', label: 'HRPTA Classroom Payments', filter: 'HRPTA (Classroom) Payments' },
  { key: 'classroom', label: 'Classroom Student Payments', filter: 'Classroom (Student) Payments' },
];

/**
 * A missing or empty group counts as classroom, so such a notice gets the classroom label and not
 * one made from its type.
 */
export const groupOf = ({ category_group }: PaymentNotice): string => category_group || 'classroom';

export function groupLabel(notice: PaymentNotice): string {
  const group = categoryGroups.find(({ key }) => key === groupOf(notice));
  // Reached only by a group that the dashboard list doesn't know; the type's code is then put into
  // words.
  return group?.label ?? titleCaseCode(notice.category_type);
}

/** "Bank Transfer" of `bank_transfer`. */
export function titleCaseCode(code: string | null | undefined): string {
  return code ? titleCaseText(code) : 'Other';
}

/**
 * Keeps the first ten characters, so "2026-10-05T08:00:00" is read as the day "2026-10-05" and its
 * time is ignored.
 */
export const dueDateText = (date: string | null | undefined) =>
  date ? dateLabel(date.slice(0, 10)) : 'No due date';

/** An item of a package is titled "Package — Subgroup — Item"; under its package the item's own name is enough. */
export const itemTitle = ({ title }: Pick<PaymentNotice, 'title'>) => title.split(' — ').at(-1) ?? title;

/**
 * A payment without a status counts as official. Coverage relies on this to leave out cash that a
 * teacher still holds, whereas the remaining balance counts that cash as received.
 */
export const isOfficial = ({ payment_status }: PaymentCollection) =>
  (payment_status ?? 'official_paid') === 'official_paid';

export const noticePill = ({ status }: PaymentNotice): Pill => ({
  text: status,
  tone: status === 'approved' ? 'success' : 'warning',
});

/**
 * A recorded approver is named whatever the status; the other two texts apply only when there is
 * none.
 */
export function approverText({ approved_by, status }: PaymentNotice): string {
  if (approved_by) return approved_by.name;
  return status === 'approved' ? 'Legacy approval · approver not recorded' : 'Awaiting review';
}

/** For whom it was paid, as far as the reader may know. */
export const payerName = (
  { student_id, student_name }: PaymentCollection,
  { students }: Pick<PaymentsWorkspace, 'students'>,
): string => student_name || students.find(({ id }) => id === Number(student_id))?.name || 'Linked learner';

/**
 * The official status is tested first, so custody_status matters only for money that isn't
 * official yet; any value but "remittance_pending" reads as held by the teacher.
 */
export function custodyPill(payment: PaymentCollection): Pill {
  if (isOfficial(payment)) return { text: 'Officially paid', tone: 'success' };
  const isRemitted = payment.custody_status === 'remittance_pending';
  return { text: isRemitted ? 'Awaiting treasurer approval' : 'Held by teacher', tone: 'warning' };
}

export function claimPill({ status }: ReceiptClaim): Pill {
  if (status === 'verified') return { text: status, tone: 'success' };
  if (status === 'pending') return { text: status, tone: 'warning' };
  if (status === 'pending_remittance') return { text: 'Teacher-held · awaiting remittance', tone: 'warning' };
  // Any other status is shown as it stands, in the tone of a refusal.
  return { text: status, tone: 'danger' };
}

/** What a reviewer is warned of; nothing for a claim without signs of trouble. */
export function riskPill({ receipt_analysis, can_review }: ReceiptClaim): Pill | null {
  // Without an analysis the risk is undefined, which isn't "low", so a reviewer sees "Needs
  // analysis". A high risk is shown to everyone, while the milder warning needs can_review.
  const risk = receipt_analysis?.risk;
  if (risk === 'high') return { text: 'High-risk signals', tone: 'danger' };
  return risk !== 'low' && can_review ? { text: 'Needs analysis', tone: 'warning' } : null;
}

export function remittancePill({ status }: Remittance): Pill {
  if (status === 'approved') return { text: 'Officially paid · treasurer held', tone: 'success' };
  if (status === 'pending') return { text: 'With treasurer for approval', tone: 'warning' };
  // Any status besides approved and pending ends up here.
  return { text: 'Returned to teacher', tone: 'danger' };
}
