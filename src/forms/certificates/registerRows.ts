import { finderOf } from '@/app/textSearch';
import type { AttendanceAwardRow } from './records';

type Options = {
  /** "all", "available", "eligible", "issued"; any other keeps what is neither eligible nor issued. */
  status?: string;
  search?: string;
  /** A section's id. */
  section?: string;
};

/** A learner who is listed in two sections has two rows. */
export function certificateRowKey({ section_id, id }: Pick<AttendanceAwardRow, 'section_id' | 'id'>): string {
  return `${section_id}-${id}`;
}

export function isCertificateIssued({ certificate }: Pick<AttendanceAwardRow, 'certificate'>): boolean {
  return certificate?.status === 'issued';
}

/** Whether the row has a certificate to download, or may get one. */
export function isCertificateIssuable(
  row: Pick<AttendanceAwardRow, 'certificate' | 'eligible' | 'can_issue'>,
  registerCanIssue: boolean | null | undefined,
): boolean {
  return isCertificateIssued(row) || (row.eligible && (row.can_issue ?? registerCanIssue ?? false));
}

function hasStatus(row: AttendanceAwardRow, status: string): boolean {
  const issued = isCertificateIssued(row);
  if (status === 'all') return true;
  if (status === 'available') return row.eligible || issued;
  if (status === 'eligible') return row.eligible;
  if (status === 'issued') return issued;
  return !row.eligible && !issued;
}

export function filterCertificateRows<Row extends AttendanceAwardRow>(
  rows: readonly Row[],
  { status = 'all', search = '', section = '' }: Options = {},
): Row[] {
  const matches = finderOf(search);
  return rows.filter((row) => {
    if (section && String(row.section_id) !== section) return false;
    if (!hasStatus(row, status)) return false;
    const { name, firstname, lastname, middlename, lrn, section_name } = row;
    return matches(name, firstname, lastname, middlename, lrn, section_name);
  });
}
