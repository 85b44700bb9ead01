/*
 * Shows a certificate as a paper beneath a banner that tells whether it holds, with a notice of
 * the reason if it doesn't. One flag from the status steers the banner, the notice and the mark on
 * the paper, and the kind of certificate decides the role, the citation, the LRN and the left
 * signature. Banner and notice are marked to be hidden in print, so the paper has to be told of a
 * revocation itself.
 */
import { Ban, CircleCheck, Download, Printer } from 'lucide-react';
import { useRef } from 'react';
import { buildConfig } from '@/app/config/config';
import { printElement } from '@/app/export/printElement';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { BoldMarkup } from '../BoldMarkup';
import { CertificatePaper } from '../CertificatePaper';
import { formatCertificateDate } from '../certificateTexts';
import type { CertificateVerification } from '../records';
import { certificateTitle, isLacCertificate, learnerCitation, roleOf } from './verificationTexts';
import './VerifiedCertificate.css';

/**
 * Gives two signatures in the order in which the paper receives them: the left one depends on the
 * kind of certificate, the School Head follows on both.
 */
function signaturesOf(record: CertificateVerification) {
  const left = isLacCertificate(record)
    ? {
        name: 'LAC participation record',
        caption: `Verified against the ${buildConfig.lacRegisterDate} LAC attendance register`,
      }
    : {
        name: 'Class Adviser / Subject Teachers',
        caption: `${record.section_name ?? ''} · validated through NIMBRA records`,
      };
  return [left, { name: 'School Head', caption: record.school_name ?? '' }];
}

/** The whole certificate, below a line that says whether it is valid. */
export function VerifiedCertificate({ record }: { record: CertificateVerification }) {
  // Points at the paper alone, so that printing takes neither the banner nor its buttons.
  const paper = useRef<HTMLElement>(null);
  // Any status other than `issued` is shown as revoked, also one that this code doesn't know.
  const isValid = record.status === 'issued';
  // An LAC record brings its own citation with bold markup and has a role; for the others the
  // citation is composed here and the LRN is passed on.
  const isLac = isLacCertificate(record);
  const Icon = isValid ? CircleCheck : Ban;
  // Both buttons call this: saving a PDF goes by way of printing too, and no file is made here.
  const print = () => {
    // The ref is null until the paper is mounted, and then nothing is printed.
    if (paper.current) void printElement(paper.current);
  };

  return (
    <div className="verified-certificate">
      <header
        className={`verified-certificate__banner ${isValid ? '' : 'verified-certificate__banner--revoked'}`}
        data-print="hide"
      >
        <Icon size={28} aria-hidden />
        <div>
          <h1>{isValid ? 'Verified NIMBRA certificate' : 'Revoked certificate'}</h1>
          <p>
            {record.serial_number}
            {record.revoked_at && ` · revoked ${formatCertificateDate(record.revoked_at)}`}
          </p>
        </div>
        <Button icon={Printer} onClick={print}>
          Print
        </Button>
        <Button icon={Download} onClick={print}>
          Download / save PDF
        </Button>
      </header>
      {!isValid && (
        <div data-print="hide">
          <Notice tone="danger" title="This certificate is no longer valid.">
            {record.revocation_reason || 'The issuance was revoked by the school.'}
          </Notice>
        </div>
      )}
      <CertificatePaper
        ref={paper}
        title={certificateTitle(record)}
        name={record.learner_name}
        role={isLac ? roleOf(record, ' | ') : ''}
        citation={isLac ? <BoldMarkup value={record.citation} /> : learnerCitation(record)}
        schoolName={record.school_name}
        signatures={signaturesOf(record)}
        serialNumber={record.serial_number}
        issuedAt={record.issued_at}
        lrn={isLac ? null : record.lrn}
        verificationUrl={record.verification_url || window.location.href}
        revoked={!isValid}
      />
    </div>
  );
}
