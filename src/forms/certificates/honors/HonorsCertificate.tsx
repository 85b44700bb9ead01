/*
 * Shows the certificate of one row in a dialog, filled from the snapshot taken at issue where
 * there is one, and otherwise from the row and the school context as they are now. One paper
 * element is both the preview and what gets printed, reached through a ref. Which row is open is
 * state of the register page, so closing goes through page.open(null).
 */
import { useRef } from 'react';
import { printElement } from '@/app/export/printElement';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { signatoryName } from '@/papers/signatoryName';
import { CertificatePaper } from '../CertificatePaper';
import { CertificatePreviewFrame } from '../CertificatePreviewFrame';
import { certificateLearnerName, excellenceCitation } from '../certificateTexts';
import type { CertificateContext, HonorsCandidateRow } from '../records';
import { isCertificateIssued } from '../registerRows';
import type { HonorsCandidates } from './useHonorsCandidates';

type Props = { page: HonorsCandidates; row: HonorsCandidateRow; context: CertificateContext };

/** A learner's certificate of academic excellence, to look at and to print. */
export function HonorsCertificate({ page, row, context }: Props) {
  // Null until the paper is mounted, which is why print checks it first.
  const paper = useRef<HTMLElement>(null);
  // A row without a certificate takes the same path: spreading an undefined snapshot adds nothing,
  // so its own values show. With a snapshot, a grade of 95 in it wins over 96 in the row.
  const { certificate } = row;
  // Grades and names may have changed since; the certificate says what it said at issue.
  const learner = { ...row, ...certificate?.snapshot };
  // Chosen whole, not field by field: once the snapshot has a document_context, a principal
  // missing there is not filled in from today's context.
  const { school_name, school_year, principal } = certificate?.snapshot?.document_context ?? context;
  const close = () => page.open(null);
  const name = certificateLearnerName(learner);
  const print = () =>
    void (paper.current && printElement(paper.current, `Certificate of Academic Excellence · ${name}`));
  // An empty serial number also falls back to the plain title, because of || instead of ??. Both
  // print buttons call the same function and appear only for a row that isCertificateIssued
  // accepts.
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Official certificate register"
      title={certificate?.serial_number || 'Certificate'}
      onClose={close}
      footer={
        <>
          <Button onClick={close}>Close</Button>
          {isCertificateIssued(row) && (
            <>
              <Button onClick={print}>Download / save PDF</Button>
              <Button variant="primary" onClick={print}>
                Print certificate / PDF
              </Button>
            </>
          )}
        </>
      }
    >
      <CertificatePreviewFrame>
        <CertificatePaper
          ref={paper}
          title="Certificate of Academic Excellence"
          presentation="This certificate is proudly presented to"
          name={name}
          citation={excellenceCitation({
            period: page.period,
            school_year,
            average_grade: learner.average_grade,
          })}
          schoolName={school_name}
          signatures={[
            { name: signatoryName(learner.adviser_name, 'Class Adviser'), caption: 'Class Adviser' },
            { name: signatoryName(principal, 'School Principal'), caption: 'School Head' },
          ]}
          serialNumber={certificate?.serial_number}
          issuedAt={certificate?.issued_at}
          verificationUrl={certificate?.verification_url}
        />
      </CertificatePreviewFrame>
    </ModalDialog>
  );
}
