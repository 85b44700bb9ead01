/*
 * Lays out one certificate of a LAC event on the shared certificate sheet. The teacher's
 * certificate type decides between two wordings, appreciation for a facilitator and participation
 * for the others, and with it the design, the ribbon and whether session boxes appear. Texts of
 * the event pass through the bold markup, while the QR picture comes from the caller and is left
 * out until it exists.
 */
import { paperSettings } from '@/papers/paperSettings';
import { BoldMarkup } from './BoldMarkup';
import { CertificateHeading } from './CertificateHeading';
import { CertificateSheet } from './CertificateSheet';
import type { LacCertificateDocument } from './certificateDocuments';
import { Diamond } from './ornaments';
import type { LacItem } from './records';
import { teacherLines } from './teacherLines';
import './LacCertificatePaper.css';

type Props = {
  document: LacCertificateDocument;
  /** The picture of `lacCertificateQr`; empty until it is there. */
  qr?: string | null;
};

/**
 * Keeps what stands before the first separator of the region setting and puts the division after
 * it. It is worked out once, when the module loads.
 */
const region = `${paperSettings.region.split(' · ')[0]} · ${paperSettings.division}`;

/**
 * Draws one box per session and fills them from the left: with 4 sessions and 2 completed, boxes 0
 * and 1 are marked. A missing total counts as 0 and draws nothing, so a teacher without sessions
 * gets no empty frame.
 */
function SessionBoxes({ total_sessions: total = 0, completed_sessions: completed = 0 }: LacItem) {
  if (total <= 0) return null;
  return (
    <div className="lac-sessions" role="img" aria-label={`${completed} of ${total} LAC sessions completed`}>
      <div>
        {Array.from({ length: total }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a box is its place
          <i key={index} className={index < completed ? 'lac-sessions__completed' : undefined} />
        ))}
      </div>
      <span>Sessions completed</span>
    </div>
  );
}

export function LacCertificatePaper({ document, qr }: Props) {
  const { teacher, event, signatories } = document;
  // This one flag steers design, ribbon, title and boxes, so they cannot disagree.
  const isAppreciation = teacher.certificate_type === 'facilitator';
  const lines = teacherLines(teacher);
  // An empty name falls back too, not just a missing one.
  const school = event.school_name || 'School';

  return (
    <CertificateSheet
      design={isAppreciation ? 'appreciation' : 'participation'}
      paper="a1"
      decoration={
        <div className="lac-ribbon">
          <p>
            <strong>LAC</strong>
            {isAppreciation ? 'FACILITATOR' : 'CERTIFICATE'}
          </p>
        </div>
      }
      ornament={<Diamond />}
      heading={
        <CertificateHeading schoolName={school}>
          <p>{region}</p>
        </CertificateHeading>
      }
      title={isAppreciation ? 'APPRECIATION' : 'PARTICIPATION'}
      presentation="presented to"
      name={teacher.name}
      identity={[lines.position, lines.coordinatorships.join(' · '), lines.otherDesignations.join(' · ')]}
      signatories={signatories}
      footer={
        <>
          <p className="lac-certificate__school">
            {school} · LAC {event.event_date?.slice(0, 4)}
          </p>
          <p>Serial no. {teacher.certificate?.serial_number}</p>
          {/* The browser prints what the school has not given yet. */}
          {teacher.can_download === false && <strong>PREVIEW · NOT YET ISSUED</strong>}
        </>
      }
      proof={
        <>
          {!isAppreciation && <SessionBoxes {...teacher} />}
          {qr && <img src={qr} alt="Certificate verification QR code" />}
        </>
      }
    >
      <p className="certificate-sheet__citation">
        <BoldMarkup value={event.body} />
      </p>
      <p className="certificate-sheet__given">
        Given this <strong>{event.given_date}</strong>
        {event.venue && (
          <>
            {' '}
            at the <BoldMarkup value={event.venue} />
          </>
        )}
        .
      </p>
    </CertificateSheet>
  );
}
