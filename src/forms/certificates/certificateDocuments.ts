/*
 * Builds the data that a certificate's paper and file name are made from. For attendance, values
 * are sought in the snapshot of an issued certificate, then in the learner's row, then in the
 * register. A LAC document joins the register's event with what the teacher's own item says. Both
 * kinds take their file names from the same helper.
 */
import { certificateLearnerName } from './certificateTexts';
import type {
  AttendanceAwardRegister,
  AttendanceAwardRow,
  CertificateContext,
  CertificateRecord,
  CertificateSnapshot,
  LacEvent,
  LacItem,
  LacRegister,
  LacSignatory,
} from './records';

type Text = string | null | undefined;

/** What an attendance certificate says. */
export type AttendanceCertificateDocument = {
  /** As the learner's record was at issue. */
  learner: AttendanceAwardRow;
  issued: boolean;
  certificate: CertificateRecord | null;
  context: CertificateContext;
  start: Text;
  end: Text;
  term: string | number;
  issuedAt: Text;
};

/** What a certificate of faculty development says. */
export type LacCertificateDocument = {
  teacher: LacItem;
  event: Partial<LacEvent>;
  signatories: LacSignatory[];
};

/** An issued certificate says for ever what it said at issue; any other shows the register's present values. */
export function attendanceCertificateDocument(
  row: AttendanceAwardRow,
  register: AttendanceAwardRegister,
  term: string | number,
): AttendanceCertificateDocument {
  const certificate = row.certificate ?? null;
  const issued = certificate?.status === 'issued';
  // For a revoked or missing certificate this stays empty, so the fallbacks below end at present
  // values even if a snapshot is stored.
  const snapshot: CertificateSnapshot = (issued && certificate.snapshot) || {};
  return {
    learner: { ...row, ...snapshot },
    issued,
    certificate,
    context: snapshot.document_context ?? register.context ?? {},
    start: snapshot.start_date || row.start_date || row.attendance_scope_start || register.start_date,
    end: issued
      ? snapshot.end_date || certificate.issued_at.slice(0, 10)
      : row.end_date || register.as_of_date,
    term: snapshot.term ?? term,
    issuedAt: issued ? certificate.issued_at : register.as_of_date,
  };
}

export function lacCertificateDocument(item: LacItem, register: LacRegister): LacCertificateDocument {
  // Later spreads win: the item's event fields replace the register's. The body comes last, and an
  // empty citation falls back to the register's text.
  return {
    teacher: item,
    event: { ...register.event, ...item.certificate_event, body: item.citation || register.event?.body },
    signatories: register.signatories ?? [],
  };
}

function fileStem(name: string, serial: Text): string {
  // Spreading splits the name by code points, so the cut at 100 cannot halve a surrogate pair.
  // "Ana <Peña>" becomes "Ana-Peña-", because each run of other signs turns into one hyphen.
  const characters = [...name.replace(/[^\p{L}\p{N}._-]+/gu, '-')];
  return `${characters.slice(0, 100).join('')}-${serial ?? ''}`;
}

export function attendanceCertificateFileStem(document: AttendanceCertificateDocument): string {
  return fileStem(certificateLearnerName(document.learner), document.certificate?.serial_number);
}

export function lacCertificateFileStem({ teacher }: LacCertificateDocument): string {
  return fileStem(teacher.name, teacher.certificate?.serial_number);
}
