/*
 * Opens one learner's certificate in a dialog, with the actions that its state and the user's
 * rights allow. An issued or eligible row is drawn as certificate paper; another row gets an
 * explanation and, where permitted, a link to the SF2 calendar. Issuing, viewing and downloading
 * go through `page`, which also holds the previewed row. Revoking opens a second dialog on top,
 * and its open state is the one thing kept here.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { AttendanceCertificatePaper } from '../AttendanceCertificatePaper';
import { CertificatePreviewFrame } from '../CertificatePreviewFrame';
import { attendanceCertificateDocument } from '../certificateDocuments';
import { formatCertificateDate } from '../certificateTexts';
import { attendanceCertificateQr } from '../exportCertificates';
import { RevocationDialog } from '../RevocationDialog';
import type { AttendanceAwardRegister, AttendanceAwardRow } from '../records';
import { isCertificateIssued } from '../registerRows';
import { mayIssue } from './rowStatus';
import type { AttendanceCertificates } from './useAttendanceCertificates';

/** A learner's certificate as it is, or as it would be. */
export function AttendancePreview({ page }: { page: AttendanceCertificates }) {
  // `running` names the operation under way, while `busy` is also true during a reload of the
  // register. The dialog can't be dismissed by its own means while something runs, and its buttons
  // are disabled in both cases.
  const { previewed: row, register, outcome, running, busy, preview } = page;
  const { access } = useWorkspace();
  const [revoking, setRevoking] = useState(false);
  // Comes after the hooks, which React needs in the same order on every render. The component
  // stays mounted while nothing is previewed, so its state carries over from one preview to the
  // next.
  if (!row || !register.data) return null;

  const issued = isCertificateIssued(row);
  // One right covers both decisions: with it, an eligible row that isn't issued offers "Issue
  // certificate" and an issued row offers "Revoke certificate". Viewing and downloading an issued
  // certificate don't depend on it.
  const decides = mayIssue(row, register.data);
  // Closing passes null, which drops the row but leaves the last outcome in place, so the page
  // behind can still show it.
  const close = () => preview(null);

  return (
    <>
      <ModalDialog
        open
        size={issued || row.eligible ? 'xl' : 'sm'}
        eyebrow={row.certificate?.serial_number || row.name}
        title={issued ? 'Attendance certificate' : 'Certificate preview'}
        dismissible={running === null}
        onClose={close}
        footer={
          <>
            {!issued && row.eligible && decides && (
              <Button
                variant="primary"
                busy={running === 'issue'}
                disabled={busy}
                onClick={() => void page.issue(row)}
              >
                Issue certificate
              </Button>
            )}
            {issued && (
              <>
                <Button disabled={busy} onClick={() => void page.view(row)}>
                  View PDF
                </Button>
                <Button variant="primary" disabled={busy} onClick={() => page.list([row])}>
                  Download certificate
                </Button>
              </>
            )}
            {issued && decides && (
              <Button variant="danger" disabled={busy} onClick={() => setRevoking(true)}>
                Revoke certificate
              </Button>
            )}
            <Button disabled={busy} onClick={close}>
              Close
            </Button>
          </>
        }
      >
        {page.progress && <p role="status">{page.progress}</p>}
        {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
        {row.is_refuted && (
          <Notice tone="warning">
            The attendance records now show an absence within the days of this certificate. Review them in
            SF2, and revoke the certificate if they are right.
          </Notice>
        )}
        {issued || row.eligible ? (
          <Certificate row={row} register={register.data} term={page.filters.term} />
        ) : (
          <>
            <h3>Attendance needs review</h3>
            <p>
              This learner does not yet have complete attendance with no absences through{' '}
              {formatCertificateDate(register.data.as_of_date)}.
            </p>
            {(register.data.manager_view || access.canViewSf2) && (
              <Link
                className="button button--secondary button--md"
                to={`/attendance/sf2?section_id=${row.section_id}&term=${page.filters.term}`}
              >
                Review in SF2 calendar
              </Link>
            )}
          </>
        )}
      </ModalDialog>
      {revoking && row.certificate && (
        <RevocationDialog
          name={row.name}
          certificate={row.certificate}
          revoke={page.revoke}
          onRevoked={() => {
            // Reset first, because this state survives the preview. Left true, it would open the
            // revocation dialog at once for the next previewed row that has a certificate.
            setRevoking(false);
            // The revocation itself has already been sent by `page.revoke`; this closes the
            // preview and reloads the register.
            page.revoked();
          }}
          onClose={() => setRevoking(false)}
        />
      )}
    </>
  );
}

type CertificateProps = { row: AttendanceAwardRow; register: AttendanceAwardRegister; term: string };

/**
 * Draws the paper at once and adds the QR code when it is ready; until then the paper gets an
 * empty string.
 */
function Certificate({ row, register, term }: CertificateProps) {
  const document = attendanceCertificateDocument(row, register, term);
  // `document` is made anew on each render, so it can't serve as a dependency without loading the
  // code again every time. The issued state and the verification address stand in for it, and the
  // code is reloaded when either changes, for example right after issuing.
  const qr = useLoad(
    () => attendanceCertificateQr(document),
    [document.issued, document.certificate?.verification_url],
  );
  return (
    <CertificatePreviewFrame>
      <AttendanceCertificatePaper document={document} qr={qr.data ?? ''} />
    </CertificatePreviewFrame>
  );
}
