/*
 * Sorts register rows into the statuses that the table and its filter name, and settles who may
 * issue or revoke.
 */
import type { Choice } from '@/app/ui/ChoiceField';
import type { AttendanceAwardRegister, AttendanceAwardRow } from '../records';
import { isCertificateIssued } from '../registerRows';

type StatusFilter = 'all' | 'available' | 'eligible' | 'issued' | 'review';

export const statusChoices: readonly Choice<StatusFilter>[] = [
  { value: 'all', label: 'All learners' },
  { value: 'available', label: 'Eligible and issued' },
  { value: 'eligible', label: 'No absences through date' },
  { value: 'issued', label: 'Issued certificates' },
  { value: 'review', label: 'Needs review in SF2' },
];

/**
 * The order matters: an issued certificate stays "Issued" even when its learner is no longer
 * eligible. Eligibility is asked only of rows without one.
 */
export function statusOf(row: AttendanceAwardRow) {
  if (isCertificateIssued(row)) return { text: 'Issued', tone: 'success' } as const;
  if (row.eligible) return { text: 'Ready to issue', tone: 'success' } as const;
  return { text: 'Review in SF2', tone: 'warning' } as const;
}

/** The right to issue and revoke: the row's own word holds over the register's. */
export function mayIssue(row: AttendanceAwardRow, register: AttendanceAwardRegister): boolean {
  // With `??`, a row's explicit false beats a register's true. Null or undefined passes the
  // question on, and with no answer from either the right is refused.
  return row.can_issue ?? register.can_issue ?? false;
}
