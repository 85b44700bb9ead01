/*
 * Shows a faculty development record as a short card: the seal and title, the holder, then a list
 * of facts. The number and the date of issue stand on it in every case, while the facts of
 * participation are added only as far as the record has them. It doesn't look at the status, so
 * the caller must pass a record that still holds.
 */
import { CircleCheck } from 'lucide-react';
import { buildConfig } from '@/app/config/config';
import { FactList } from '@/app/ui/FactList';
import { Seal } from '@/papers/Seal';
import { formatCertificateDate } from '../certificateTexts';
import type { CertificateVerification } from '../records';
import { certificateTitle, roleOf } from './verificationTexts';
import './LacRecordCard.css';

/** The facts that only a participant's certificate has. */
function participationFacts(record: CertificateVerification): [string, string][] {
  // The zeros stand for counts left undefined: without a total there is no line of sessions, and a
  // total of 4 without a completed count reads "0 of 4".
  const { type, completion_code, total_sessions = 0, completed_sessions = 0 } = record;
  if (type === 'lac_facilitator') return [];
  // Each fact is spread from a list of one or none, so a missing code leaves no empty row.
  return [
    ...(completion_code ? [['Session record code', completion_code] as [string, string]] : []),
    ...(total_sessions > 0
      ? [['Sessions completed', `${completed_sessions} of ${total_sessions}`] as [string, string]]
      : []),
  ];
}

/** What whoever scans a valid certificate of faculty development wants to know, at the size of a phone. */
export function LacRecordCard({ record }: { record: CertificateVerification }) {
  // Without a photo a check mark takes its place beside the name.
  const { learner_name: name, profile_photo_data_url: photo } = record;
  return (
    <section className="lac-record">
      <header>
        <Seal of="school" alt={`${buildConfig.schoolDisplayName} seal`} />
        <p className="eyebrow">{certificateTitle(record)}</p>
        <h1>{record.event_title || 'LAC Session'}</h1>
        <p>Official certificate record</p>
      </header>
      <div className="lac-record__holder">
        {photo ? <img src={photo} alt={`${name} profile`} /> : <CircleCheck size={48} aria-hidden />}
        <div>
          <p className="eyebrow">{record.type === 'lac_facilitator' ? 'Facilitator' : 'Participant'}</p>
          <strong>{name}</strong>
          <small>{roleOf(record, ' · ') || record.school_name}</small>
        </div>
      </div>
      <FactList
        facts={[
          ['Certificate number', record.serial_number],
          ['Issued', formatCertificateDate(record.issued_at)],
          ...participationFacts(record),
        ]}
      />
    </section>
  );
}
