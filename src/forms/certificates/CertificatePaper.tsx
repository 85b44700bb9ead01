import type { ReactNode, Ref } from 'react';
import { useTypeface } from '@/app/export/useTypeface';
import { VerificationQr } from '../VerificationQr';
import { CertificateHeading } from './CertificateHeading';
import { formatCertificateDate } from './certificateTexts';
import './CertificatePaper.css';

type CertificatePaperProps = {
  /** Such as "Certificate of Attendance". */
  title: string;
  /** The line above the name. */
  presentation?: string;
  name: string;
  /** Position and designation of a teacher. */
  role?: string;
  citation: ReactNode;
  schoolName?: string | null;
  /** Printed in bold over its caption; the left one comes first. */
  signatures: { name: string; caption: string }[];
  serialNumber?: string | null;
  /** The date or time of the record. */
  issuedAt?: string | null;
  lrn?: string | null;
  verificationUrl?: string | null;
  /** Prints "REVOKED" across the paper. */
  revoked?: boolean;
  /** For `printElement`, which prints it alone on one landscape page. */
  ref?: Ref<HTMLElement>;
};

/** The plain certificate, of any kind, as the honours register and the verification page show and print it. */
export function CertificatePaper({
  title,
  presentation = 'This certificate is presented to',
  name,
  role,
  citation,
  schoolName,
  signatures,
  serialNumber,
  issuedAt,
  lrn,
  verificationUrl,
  revoked = false,
  ref,
}: CertificatePaperProps) {
  useTypeface();
  return (
    <article ref={ref} className="certificate-paper">
      <CertificateHeading schoolName={schoolName} />
      <hr />
      <p className="certificate-paper__system">NIMBRA School Records</p>
      <h2>{title}</h2>
      <p>{presentation}</p>
      <p className="certificate-paper__name">{name}</p>
      {role && <p>{role}</p>}
      <p className="certificate-paper__citation">{citation}</p>
      <div className="certificate-paper__signatures">
        {signatures.map((signature) => (
          <p key={signature.caption}>
            <strong>{signature.name}</strong>
            {signature.caption}
          </p>
        ))}
      </div>
      <footer>
        <dl>
          <div>
            <dt>Serial no.</dt> <dd>{serialNumber}</dd>
          </div>
          <div>
            <dt>Issued</dt> <dd>{formatCertificateDate(issuedAt)}</dd>
          </div>
          {lrn && (
            <div>
              <dt>LRN</dt> <dd>{lrn}</dd>
            </div>
          )}
        </dl>
        <VerificationQr value={verificationUrl} receipt={serialNumber} label="certificate" />
      </footer>
      {revoked && (
        <p className="certificate-paper__revoked">
          <strong>REVOKED</strong>
        </p>
      )}
    </article>
  );
}
