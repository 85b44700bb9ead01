/*
 * Asks for a last confirmation before admin approval is given to, or taken from, a batch of LAC
 * certificates. The direction and the items come ready in the approval object; the page owns that
 * object and the running operation, so cancelling means setting the approval to null and
 * confirming means handing it to approve.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { lacCertificateKey, lacTypeOf } from './lacRules';
import type { Approval, LacCertificates } from './useLacCertificates';

const texts = {
  approve: {
    title: 'Admin approve LAC certificates',
    about:
      'These selected teachers may receive certificates despite incomplete profiles. Session completion and assigned facilitator checks still apply.',
    button: 'Approve selected',
  },
  remove: {
    title: 'Remove admin approval',
    about: 'These certificates will again require complete teacher profiles.',
    button: 'Remove approval',
  },
};

/** Asks before certificates are approved although profiles are incomplete, or no longer are. */
export function LacApproval({ page, approval }: { page: LacCertificates; approval: Approval }) {
  const { operation, setApproval, approve } = page;
  const { title, about, button } = texts[approval.enabled ? 'approve' : 'remove'];
  // Any running operation counts, not just this approval. Meanwhile both buttons are disabled and
  // the dialog can't be dismissed, so the list stays in view until the answer is there.
  const saving = operation.busy !== null;
  // A line reads "Ana Abad · Participation · Rubrics"; without a topic, its dot goes too. A
  // failure is shown inside the dialog, next to the items it concerns, where the same approval can
  // be sent again.
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Certificate eligibility"
      title={title}
      dismissible={!saving}
      onClose={() => setApproval(null)}
      footer={
        <>
          <Button disabled={saving} onClick={() => setApproval(null)}>
            Cancel
          </Button>
          <Button variant="primary" busy={saving} onClick={() => void approve(approval)}>
            {saving ? 'Saving…' : button}
          </Button>
        </>
      }
    >
      <p>{about}</p>
      <ul>
        {approval.items.map((item) => (
          <li key={lacCertificateKey(item)}>
            {[item.name, lacTypeOf(item) === 'facilitator' ? 'Appreciation' : 'Participation', item.topic]
              .filter(Boolean)
              .join(' · ')}
          </li>
        ))}
      </ul>
      {operation.outcome?.failed && <Notice tone="danger">{operation.outcome.text}</Notice>}
    </ModalDialog>
  );
}
