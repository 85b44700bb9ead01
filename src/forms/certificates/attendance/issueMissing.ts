import { ShownError } from '@/app/http/reply';
import { getAttendanceRegister, issueCertificate } from '../api';
import type { CertificateExportOptions } from '../exportCertificates';
import type { AttendanceAwardRegister, AttendanceAwardRow } from '../records';
import { certificateRowKey, isCertificateIssued } from '../registerRows';
import { stopIfCancelled } from '../stopIfCancelled';

type Options = Required<Pick<CertificateExportOptions, 'progress' | 'cancelled'>>;

/** The listed learners as the register has them. */
export function findRows(register: AttendanceAwardRegister, keys: readonly string[]): AttendanceAwardRow[] {
  const rows = new Map(register.items.map((row) => [certificateRowKey(row), row]));
  return keys.map((key) => {
    const row = rows.get(key);
    if (!row) throw new ShownError('A selected learner is no longer available. Reload the register.');
    return row;
  });
}

export function issueToRow(row: AttendanceAwardRow, term: string): Promise<void> {
  const issue = { student_id: row.id, section_id: row.section_id, period: Number(term) };
  return issueCertificate('attendance', issue, row.certificate);
}

/**
 * Issues the certificates that the listed learners still lack, and returns the register with them. It goes by the
 * register as it is now: what is on the screen may be older than a certificate that was issued meanwhile.
 */
export async function issueMissing(
  term: string,
  keys: readonly string[],
  { progress, cancelled }: Options,
): Promise<AttendanceAwardRegister> {
  const present = await getAttendanceRegister(term);
  const missing = findRows(present, keys).filter((row) => !isCertificateIssued(row));
  for (const [index, row] of missing.entries()) {
    stopIfCancelled(cancelled);
    progress(index + 1, missing.length);
    await issueToRow(row, term);
  }
  if (missing.length === 0) return present;
  return getAttendanceRegister(term).catch(() => {
    throw new ShownError('Certificates were issued. Reload the register to download them.');
  });
}
