/*
 * Fills the decorated certificate sheet for attendance during a term, as a preview or as an issued
 * paper. Apart from the QR picture, what varies comes from a single document object. Its issued
 * flag chooses between the serial number with its date and a preview notice, and also the words
 * around the code. Footer and proof are built first and then handed to the sheet, which does the
 * layout.
 */
import { signatoryName } from '@/papers/signatoryName';
import { CertificateHeading } from './CertificateHeading';
import { CertificateSheet } from './CertificateSheet';
import type { AttendanceCertificateDocument } from './certificateDocuments';
import { certificateLearnerName, formatCertificateDate, tvlTrackName } from './certificateTexts';
import { FourDiamonds, MedalBand } from './ornaments';

type Props = {
  document: AttendanceCertificateDocument;
  /** The picture of `attendanceCertificateQr`; empty until it is there. */
  qr?: string | null;
};

export function AttendanceCertificatePaper({ document, qr }: Props) {
  const { learner, issued, certificate, context, start, end, term, issuedAt } = document;
  // Serves the footer of an issued certificate and the closing line of the citation, which a
  // preview shows as well.
  const given = formatCertificateDate(issuedAt);
  // The notice replaces both lines, so a preview carries no serial number.
  const footer = issued ? (
    <>
      <p>Serial no. {certificate?.serial_number}</p>
      <p>Issued {given}</p>
    </>
  ) : (
    <strong>PREVIEW · NOT YET ISSUED</strong>
  );
  // While qr is empty, this is that empty value itself, which React renders as nothing; the
  // certificate can be shown before its code is there.
  const proof = qr && (
    <figure>
      <img
        src={qr}
        alt={issued ? 'Scan to verify this certificate' : 'Preview QR code — opens attendance certificates'}
      />
      <figcaption>{issued ? 'Scan to verify' : 'Preview only'}</figcaption>
    </figure>
  );

  // A missing strand name can be passed on as it is, since the sheet leaves out empty identity
  // lines.
  return (
    <CertificateSheet
      design="attendance"
      paper="a3"
      decoration={<MedalBand />}
      ornament={<FourDiamonds />}
      heading={<CertificateHeading schoolName={context.school_name} />}
      title="ATTENDANCE"
      subtitle="Recognition of Attendance"
      presentation="is proudly presented to"
      name={certificateLearnerName(learner)}
      identity={[`LRN ${learner.lrn ?? ''}`, tvlTrackName(learner.track_name), learner.strand_name]}
      signatories={[
        { name: signatoryName(learner.adviser_name, 'Class Adviser'), role: 'Class Adviser' },
        { name: signatoryName(context.principal, 'School Principal'), role: 'School Head' },
      ]}
      footer={footer}
      proof={proof}
    >
      <p className="certificate-sheet__citation">
        for attending all required school days with no absences
        <br />
        from <strong>{formatCertificateDate(start)}</strong> through{' '}
        <strong>{formatCertificateDate(end)}</strong>
        <br />
        during Term {term}, School Year {context.school_year}.
      </p>
      <p className="certificate-sheet__given">Given on {given}.</p>
    </CertificateSheet>
  );
}
