/*
 * Issues, looks up, counts and revokes certificates of learners, and tells the family about those
 * for attendance. `askedIssue` reads a request and checks the section; its result goes with the
 * evidence to `issueCertificate`, which stores a JSON snapshot under a new serial number. Revoking
 * marks the row instead of deleting it, and that mark makes room for another certificate of the
 * same learner, school year, kind and term. Both issuing and revoking write first, then fill in
 * the call's event, and call `tellFamily` last.
 */
import { spokenName } from '../../src/app/personNames.ts';
import type { CertificateRecord, CertificateSnapshot } from '../../src/forms/certificates/records.ts';
import type { NoticeTone } from '../../src/home/notifications/records.ts';
import { notify } from '../app/notify.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { certificateIssuers } from '../core/callers.ts';
import { manilaDate, manilaTimestamp } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, type PublicCall, pathId, type Viewer } from '../core/request.ts';
import { newSerialNumber } from '../core/serialNumber.ts';
import { isNow, removable } from '../core/undoable.ts';
import { idList, learnerIdsOfFamily } from '../directory/reach.ts';
import { linkInYear } from '../directory/schoolYear.ts';
import { placeOf } from '../directory/stays.ts';
import {
  certificateContext,
  certificateSections,
  managesCertificates,
  requireManagedSection,
} from './certificateAccess.ts';

export type CertificateKind = 'attendance' | 'honors';

export type StoredCertificate = {
  id: number;
  kind: CertificateKind;
  serial_number: string;
  learner_id: number;
  section_id: number;
  term: number;
  /**
   * JSON text of a `CertificateSnapshot`, so it has to be parsed before use.
   */
  snapshot: string;
  issued_at: string;
  /**
   * Null as long as the certificate is valid; the queries and the unique index go by this field
   * alone.
   */
  revoked_at: string | null;
  revocation_reason: string | null;
};

/** The page that shows whether a certificate is valid; anyone may open that of faculty development. */
export function verificationUrl({ site }: Pick<PublicCall, 'site'>, serial: string): string {
  // The serial alone chooses the page: one that starts with `LAC-` leads to
  // `/certificates/lac/verify/…`, any other to `/certificates/verify/…`.
  return `${site}/certificates/${serial.startsWith('LAC-') ? 'lac/' : ''}verify/${serial}`;
}

/**
 * Null comes back as null; without the `&&`, `new Date(null)` would turn a missing time into one
 * in 1970.
 */
export const timestamp = (time: string | null) => time && manilaTimestamp(new Date(time));

/** How many valid ones the viewer has: as a learner, for the children, or as a teacher from faculty development. */
export function countOwnCertificates(db: Database, viewer: Viewer): number {
  // Certificates of all school years count. One of faculty development can exist before it is
  // issued, hence the extra test of `issued_at`. Without a teacher id the comparison with null
  // matches no row, so that part adds 0.
  const { n } = db.get<{ n: number }>(
    `SELECT (SELECT COUNT(*) FROM certificates
         WHERE learner_id IN (SELECT value FROM json_each(:learners)) AND revoked_at IS NULL)
       + (SELECT COUNT(*) FROM lac_certificates
         WHERE teacher_id = :teacher AND issued_at IS NOT NULL AND revoked_at IS NULL) AS n`,
    { learners: idList(learnerIdsOfFamily(db, viewer)), teacher: viewer.account.teacher_id },
  ) ?? { n: 0 };
  return n;
}

/** The latest certificate that each learner has for a term, valid or revoked. */
export function latestCertificates(
  call: Call,
  kind: CertificateKind,
  term: number,
  learners: { id: number }[],
): Map<number, CertificateRecord> {
  // CROSS JOIN makes SQLite start from the listed learners and look up the certificates of each,
  // instead of walking the whole table. The order by id matters to the map built below.
  const rows = call.db.all<StoredCertificate>(
    `SELECT c.* FROM json_each(:learners) l
     CROSS JOIN certificates c ON c.learner_id = l.value AND c.school_year_id = :year AND c.kind = :kind AND c.term = :term
     ORDER BY c.id`,
    { learners: idList(learners.map(({ id }) => id)), year: call.viewer.school_year_id, kind, term },
  );
  // A later entry replaces an earlier one with the same key, so the highest id wins: with 12
  // revoked and 15 valid, the learner gets 15. Learners without a certificate have no entry.
  return new Map(
    rows.map((row) => [
      row.learner_id,
      {
        id: row.id,
        status: row.revoked_at ? 'revoked' : 'issued',
        serial_number: row.serial_number,
        issued_at: manilaTimestamp(new Date(row.issued_at)),
        verification_url: verificationUrl(call, row.serial_number),
        snapshot: JSON.parse(row.snapshot),
      },
    ]),
  );
}

/** Who is to get the certificate of which term. */
export function askedIssue(call: Call) {
  const { section_id, student_id, period } = readFields(call.body, {
    student_id: id,
    section_id: id,
    period: wholeNumber(1, 3),
  });
  // From here on the request's `student_id` is called `learner_id`, and its `period` is the term,
  // 1 to 3.
  return { section: requireManagedSection(call, section_id), learner_id: student_id, term: period };
}

type Issue = ReturnType<typeof askedIssue>;

/** The certificate says for ever what `evidence` says of the learner now. */
export function issueCertificate(
  call: Call,
  kind: CertificateKind,
  { section, learner_id, term }: Issue,
  evidence: CertificateSnapshot,
): { id: number } {
  const { db, viewer, now } = call;
  // The evidence is spread first, so the context and term set here win over any it brings along.
  const snapshot: CertificateSnapshot = { ...evidence, document_context: certificateContext(call), term };
  // The serial takes the day in Manila, while `issued_at` is stored in UTC: at 17:00 UTC on 31 May
  // it is already 1 June there.
  const serial_number = newSerialNumber(kind === 'attendance' ? 'ATT' : 'HON', manilaDate(now));
  // The conflict clause repeats the columns and condition of the index `one_valid_certificate`;
  // SQLite rejects the statement if they don't match a unique index. The insert itself thus
  // decides whether a valid certificate exists, with no gap between a check and the write. A clash
  // of serial numbers isn't covered and still raises an error.
  const { changes, id } = db.run(
    `INSERT INTO certificates
       (kind, serial_number, learner_id, section_id, school_year_id, term, snapshot, issued_at, issued_by)
     VALUES (:kind, :serial_number, :learner_id, :section_id, :year, :term, :snapshot, :issued_at, :issued_by)
     ON CONFLICT (learner_id, school_year_id, kind, term) WHERE revoked_at IS NULL DO NOTHING`,
    {
      kind,
      serial_number,
      learner_id,
      section_id: section.id,
      year: viewer.school_year_id,
      term,
      snapshot: JSON.stringify(snapshot),
      issued_at: now.toISOString(),
      issued_by: viewer.account.id,
    },
  );
  // No change means that a valid certificate was in the way. This has to come before `id` is used,
  // which belongs to a new row only if one was inserted.
  if (!changes) {
    throw invalid({ student_id: [`This learner already has a valid certificate for Term ${term}.`] });
  }
  nameLearner(call.event, [learner_id]);
  call.event.details = serial_number;
  tellFamily(call, { kind, learner_id, term }, snapshot, 'New certificate of attendance');
  return { id };
}

/** The family prints a certificate of attendance itself; honors are handed over by the school. */
function tellFamily(
  call: Call,
  { kind, learner_id, term }: Pick<StoredCertificate, 'kind' | 'learner_id' | 'term'>,
  learner: CertificateSnapshot,
  title: string,
  tone?: NoticeTone,
): void {
  // Callers pass either kind and rely on this line to keep honors quiet.
  if (kind !== 'attendance') return;
  const body = `${spokenName(learner)} · Term ${term}`;
  const path = linkInYear(`/certificates/attendance?term=${term}`, call.viewer.school_year_id);
  notify(call, { learner: learner_id, parentsOf: learner_id }, { title, body, path, tone });
}

/** How the certificates of a kind are issued and revoked. */
export const issuingRoutes = (kind: CertificateKind, issue: (call: Call) => { id: number }): Routes => ({
  [`POST /tavrel/certificates/${kind}/issue`]: removable(certificateIssuers(issue), isRevoked),
  [`POST /tavrel/certificates/${kind}/:id/revoke`]: certificateIssuers((call) =>
    revokeCertificate(call, kind),
  ),
});

/** The last release told nothing of what it had issued. */
const isRevoked = (call: Call, told: { id: number } | null): boolean =>
  told !== null && isNow('certificates', 'revoked_at IS NOT NULL')(call, told);

/**
 * The kind is part of the lookup, so the id of an honors certificate isn't found through the
 * attendance route.
 */
export function revokeCertificate(call: Call, kind: CertificateKind): null {
  const { db, viewer, now } = call;
  const { reason } = readFields(call.body, { reason: text(500) });
  const id = pathId(call);
  const found = db.get<StoredCertificate>('SELECT * FROM certificates WHERE id = ? AND kind = ?', [id, kind]);
  // A certificate outside the viewer's sections gets the same answer as an id that doesn't exist.
  if (!found || !managesHolder(call, found)) throw notFound('This certificate was not found.');
  // Keeps a second request from overwriting the time, the person and the reason of the first.
  if (found.revoked_at) throw invalid({ certificate: ['This certificate has already been revoked.'] });
  // Once `revoked_at` is set, the row drops out of the index of valid certificates, and
  // `issueCertificate` can insert a new one. Serial number and snapshot stay as they were.
  db.run('UPDATE certificates SET revoked_at = ?, revoked_by = ?, revocation_reason = ? WHERE id = ?', [
    now.toISOString(),
    viewer.account.id,
    reason,
    id,
  ]);
  nameLearner(call.event, [found.learner_id]);
  call.event.details = `${found.serial_number} revoked`;
  // Can speak of attendance whatever the kind, since `tellFamily` sends nothing for honors.
  const title = 'A certificate of attendance is no longer valid';
  // The name in the notice comes from the stored snapshot, so it is the one on the certificate
  // even if the learner's record has changed.
  tellFamily(call, found, JSON.parse(found.snapshot), title, 'warning');
  return null;
}

/** A learner who has changed classes since is in the hands of both advisers. */
function managesHolder(call: Call, { learner_id, section_id }: StoredCertificate): boolean {
  // Refuses the account as a whole before any section is compared.
  if (!managesCertificates(call)) throw forbidden('Your account may not revoke certificates.');
  const present = placeOf(call.db, learner_id, call.viewer.school_year_id);
  // For a certificate from section 4 whose learner is now in section 9, managing either is enough.
  // If the learner has no place this year, only section 4 counts.
  return certificateSections(call).some(({ id }) => id === section_id || id === present?.section_id);
}
