/*
 * Issues and revokes demo certificates through the same form functions that the application
 * offers, instead of writing rows itself. For each kind it asks the register who is eligible,
 * issues to the first two and revokes the second. The functions expect a request, so one is made
 * up with the adviser as the viewer.
 */
import { standingOf } from '../app/standing.ts';
import type { Database } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { attendanceRegister, issueForAttendance } from '../forms/attendanceCertificates.ts';
import { revokeCertificate } from '../forms/certificates.ts';
import { honorsRegister, issueForHonors } from '../forms/honorsCertificates.ts';
import { seedLacEvents } from './lacEvents.ts';

const period = 1;
const awards = [
  { kind: 'attendance', register: attendanceRegister, issue: issueForAttendance },
  { kind: 'honors', register: honorsRegister, issue: issueForHonors },
] as const;

/**
 * Certificates as the class adviser has issued them from the computed registers: of each kind a valid and a revoked
 * one, while other learners wait for theirs. Early in a school year nobody has earned one yet.
 */
export function seedCertificates(db: Database, now: Date): void {
  seedLacEvents(db, now);
  const account = db.get<Account>("SELECT * FROM users WHERE username = 'adviser'");
  // Without the adviser's account no certificate is made, though the events seeded above stay.
  if (!account) return;
  const callWith = (sent: Partial<Call>) => callOf(db, now, account, sent);
  for (const { kind, register, issue } of awards) {
    const { can_issue, items } = register(
      callWith({ query: { term: String(period), period: String(period) } }),
    );
    // With fewer than two eligible learners one of the names is undefined, and the kind is skipped
    // before anything is issued.
    const [kept, revoked] = can_issue ? items.filter(({ eligible }) => eligible) : [];
    if (!kept || !revoked) continue;
    for (const { id, section_id } of [kept, revoked]) {
      issue(callWith({ body: { student_id: id, section_id, period } }));
    }
    // The highest id is taken as the certificate just issued to the second learner, so this must
    // run straight after the loop.
    const last = db.get<{ id: number }>('SELECT MAX(id) AS id FROM certificates');
    const reason = 'Issued before the records of the term were corrected';
    revokeCertificate(callWith({ params: { id: String(last?.id) }, body: { reason } }), kind);
  }
}

/**
 * The parts sent replace the empty defaults. The viewer is a class adviser working in school 1 and
 * school year 2.
 */
function callOf(db: Database, now: Date, account: Account, sent: Partial<Call>): Call {
  return {
    db,
    now,
    params: {},
    query: {},
    body: {},
    recordedAt: now.toISOString(),
    replayKey: null,
    formerValues: new URLSearchParams(),
    // Work handed over for later is dropped and does not run.
    afterwards: () => undefined,
    address: '',
    site: '',
    origin: { client_source: null, device_id: null, device_name: null, ip_address: null },
    event: { user_id: null, school_id: null, action: '', subject: null, subject_id: null, details: null },
    corrections: { made: [], areAll: false },
    viewer: {
      ...standingOf(['class_adviser']),
      account,
      tokenHash: '',
      workMode: null,
      otherFunctions: [],
      school_id: 1,
      school_year_id: 2,
    },
    ...sent,
  };
}
