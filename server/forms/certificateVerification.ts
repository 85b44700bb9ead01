import { joinPersonName } from '../../src/app/personNames.ts';
import type { CertificateVerification } from '../../src/forms/certificates/records.ts';
import type { PublicRoutes, Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Call, PublicCall } from '../core/request.ts';
import { type StoredCertificate, timestamp, verificationUrl } from './certificates.ts';
import { lacCertificate } from './lacCertificates.ts';

export const verificationRoutes: Routes = {
  'GET /certificates/verify/:serial': holders('verify_certificates')(verifyLearnerCertificate),
};
export const publicVerificationRoutes: PublicRoutes = {
  'GET /certificates/lac/verify/:serial': verifyLacCertificate,
};

const unknown = () => notFound('No certificate with this number is on record.');
const serialIn = ({ params }: PublicCall) => (params.serial ?? '').trim().toUpperCase();

/** A certificate of a child, with name, LRN and section: only for who may verify, of whichever school. */
function verifyLearnerCertificate(call: Call): CertificateVerification {
  const found = call.db.get<StoredCertificate>('SELECT * FROM certificates WHERE serial_number = ?', [
    serialIn(call),
  ]);
  if (!found) throw unknown();
  const says = JSON.parse(found.snapshot);
  return {
    type: found.kind,
    ...standing(call, found),
    learner_name: joinPersonName(says),
    lrn: says.lrn,
    section_name: says.section_name,
    school_name: says.document_context.school_name,
    school_year: says.document_context.school_year,
    period: found.term,
    coverage_start: says.start_date,
    coverage_end: says.end_date,
    average_grade: says.average_grade ?? null,
  };
}

/** Open to everyone, so it says what the certificate itself says, and nothing of the teacher beyond that. */
function verifyLacCertificate(call: PublicCall): CertificateVerification {
  const found = lacCertificate(call.db, serialIn(call));
  if (!found) throw unknown();
  // Somebody may have the paper from before the approval was taken back.
  if (!found.issued_at) {
    throw notFound('The school’s approval of this certificate is pending. Ask the school.');
  }
  const { item, event } = found;
  return {
    type: `lac_${item.certificate_type}`,
    // The day on the paper: the school may have completed its records later.
    ...standing(call, { ...found, issued_at: `${found.given_on}T00:00:00+08:00` }),
    learner_name: item.name,
    position: item.position,
    designation: item.designation,
    profile_photo_data_url: photoOf(call.db, item.id),
    school_name: event.school_name,
    school_year: found.school_year,
    period: null,
    event_title: item.certificate_event?.title ?? event.title,
    citation: item.citation,
    completion_code: found.completion_code,
    total_sessions: item.total_sessions,
    completed_sessions: item.completed_sessions,
  };
}

type Issued = Pick<StoredCertificate, 'serial_number' | 'issued_at' | 'revoked_at' | 'revocation_reason'>;

function standing(call: PublicCall, { serial_number, issued_at, revoked_at, revocation_reason }: Issued) {
  return {
    status: revoked_at ? 'revoked' : 'issued',
    serial_number,
    issued_at: timestamp(issued_at),
    revoked_at: timestamp(revoked_at),
    revocation_reason,
    verification_url: verificationUrl(call, serial_number),
  };
}

/** A photo that would keep a phone waiting is left out. */
function photoOf(db: Database, teacherId: number): string | null {
  const photo = db.get<{ media_type: string; bytes: Uint8Array }>(
    `SELECT f.media_type, f.bytes FROM photos p JOIN files f ON f.id = p.file_id
     WHERE p.owner_type = 'teacher' AND p.owner_id = ? AND length(f.bytes) < 400000`,
    [teacherId],
  );
  return photo ? `data:${photo.media_type};base64,${Buffer.from(photo.bytes).toString('base64')}` : null;
}
