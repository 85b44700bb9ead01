/*
 * Opens the previewed certificate in a dialog, with downloads once it may be downloaded and
 * otherwise a notice of what the profile still lacks. The item comes from the page, the sessions
 * and the printed document from the register, and the rights to manage or override from the frame.
 * Downloads, approval and closing are handed back to the page.
 */
import { Link } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { CertificatePreviewFrame } from '../CertificatePreviewFrame';
import { lacCertificateDocument } from '../certificateDocuments';
import { lacCertificateQr } from '../exportCertificates';
import { LacCertificatePaper } from '../LacCertificatePaper';
import type { LacItem, LacRegister } from '../records';
import { lacCertificateKey, lacTypeOf } from './lacRules';
import type { LacCertificates } from './useLacCertificates';

/** A teacher's certificate, and what still keeps it back. */
export function LacPreview({ page, frame }: { page: LacCertificates; frame: LacRegister }) {
  // The page holds a single operation and outcome. Its failure is shown here only while no
  // approval is open, so that the text does not appear behind the approval as well.
  const { previewed: item, operation, register, manages } = page;
  if (!item || !register.data) return null;
  // Only a running download counts as busy. It disables both formats and keeps the dialog from
  // being dismissed.
  const busy = operation.busy === 'download';
  const profile = item.profile_completion;
  // An item whose session_id is not among the sessions finds nothing here, and then there is no
  // session to edit and no edit button.
  const led = register.data.sessions.find(({ id }) => id === item.session_id);
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow={item.certificate?.serial_number || item.name}
      title={
        lacTypeOf(item) === 'facilitator'
          ? 'LAC certificate of appreciation — Facilitator'
          : 'LAC participation certificate'
      }
      dismissible={!busy}
      onClose={page.closePreview}
      headerActions={
        <>
          {frame.can_manage && led && lacTypeOf(item) === 'facilitator' && (
            <Button
              size="sm"
              onClick={() => {
                // The preview is closed before the session editor is asked for, so that the two
                // dialogs do not stand on top of each other.
                page.closePreview();
                page.planning.editSession(led);
              }}
            >
              Edit appreciation certificate
            </Button>
          )}
          {item.can_download && (
            <>
              <Button size="sm" disabled={busy} onClick={() => page.download([item], 'pdf')}>
                Download PDF
              </Button>
              <Button size="sm" disabled={busy} onClick={() => page.download([item], 'jpeg')}>
                Download JPEG
              </Button>
            </>
          )}
        </>
      }
    >
      {!item.can_download && (
        <Notice tone="warning">
          Teacher profile {profile?.percentage ?? 0}% complete. Missing: {profile?.missing.join(', ')}.{' '}
          {!manages && <Link to="/settings/profile">Complete profile</Link>}
          {manages && frame.can_override && (
            <Button size="sm" onClick={() => page.setApproval({ enabled: true, items: [item] })}>
              Admin approve
            </Button>
          )}
        </Notice>
      )}
      {page.progress && <p role="status">{page.progress}</p>}
      {operation.outcome?.failed && !page.approval && <Notice tone="danger">{operation.outcome.text}</Notice>}
      <Certificate key={lacCertificateKey(item)} item={item} register={register.data} />
    </ModalDialog>
  );
}

/**
 * The dialog keys this component by certificate. Another certificate thus mounts it anew and
 * cannot show the QR code loaded for the one before.
 */
function Certificate({ item, register }: { item: LacItem; register: LacRegister }) {
  const document = lacCertificateDocument(item, register);
  // The code is loaded apart from the document, and the paper is drawn without waiting for it. The
  // verification address is given as the value the load depends on.
  const qr = useLoad(() => lacCertificateQr(document), [item.certificate?.verification_url]);
  return (
    <CertificatePreviewFrame fitToModal>
      <LacCertificatePaper document={document} qr={qr.data ?? ''} />
    </CertificatePreviewFrame>
  );
}
