/*
 * Turns a verification record into the words that the short card and the full certificate share.
 * The type of the record alone chooses the title and the kind of citation.
 */
import { excellenceCitation, formatCertificateDate } from '../certificateTexts';
import type { CertificateVerification } from '../records';

const titles: Record<string, string> = {
  lac_facilitator: 'Certificate of Appreciation',
  lac_participation: 'Certificate of Participation',
  attendance: 'Certificate of Attendance',
};

export function certificateTitle({ type }: Pick<CertificateVerification, 'type'>): string {
  // A type without an entry falls back to the title for academic excellence, just as its citation
  // does below.
  return titles[type] ?? 'Certificate of Academic Excellence';
}

/** Whether it is one of faculty development. */
export function isLacCertificate({ type }: Pick<CertificateVerification, 'type'>): boolean {
  return type === 'lac_participation' || type === 'lac_facilitator';
}

/** What a learner's certificate is given for. */
export function learnerCitation(record: CertificateVerification): string {
  if (record.type !== 'attendance') return excellenceCitation(record);
  const { coverage_start: start, coverage_end: end, period, school_year } = record;
  // Both dates are needed for a span; with only one of them, a period of 2 gives "during Term 2".
  const time =
    start && end
      ? `from ${formatCertificateDate(start)} through ${formatCertificateDate(end)}`
      : `during Term ${period ?? ''}`;
  return `for attendance with no absences ${time} of School Year ${school_year ?? ''}.`;
}

/** A teacher's position and designation, whichever are known. */
export function roleOf(
  { position, designation }: Pick<CertificateVerification, 'position' | 'designation'>,
  separator: string,
): string {
  // Empty parts go before joining, so a lone position has no separator after it, and with neither
  // part the result is empty.
  return [position, designation].filter(Boolean).join(separator);
}
