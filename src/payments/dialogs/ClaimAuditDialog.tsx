/*
 * Shows one receipt claim for audit: its state, the declared figures, the itemized lines, any
 * transcription of the paper, and the actions the claim allows. Which buttons appear depends on
 * flags carried by the claim itself, while the workspace's family flag takes away the analysis
 * block and the advice to reviewers. Approving and rejecting share one path through
 * useClaimReview, and the dialog closes only when that path reports success. Distributing is
 * handed to another dialog through the store, and the paper's own figures are set out by a helper
 * component at the end.
 */
import { momentText } from '@/app/dates/clock';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { MetricTile } from '@/app/ui/MetricTile';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { VerificationQr } from '@/forms/VerificationQr';
import type { Decision } from '../api';
import { moneyText, pesoText, sumOf } from '../money';
import { openClaimEvidence } from '../operations/receipts';
import { openDialog, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { PaperTranscription, ReceiptClaim } from '../records';
import { claimPill, dueDateText } from '../rules/labels';
import { AmountLines } from './AmountLines';
import { useClaimReview } from './useClaimReview';
import './ClaimAuditDialog.css';

/**
 * Only two levels have a tone of their own. Any other value, such as the 'pending' used when there
 * is no analysis, finds nothing here and gets 'warning' at the badge, so that fallback has to
 * stay.
 */
const tones: Record<string, 'success' | 'danger'> = { low: 'success', high: 'danger' };

/** A receipt beside what was entered for it, before somebody decides; whoever sent it in reads what became of it. */
export function ClaimAuditDialog({ claim, onClose }: { claim: ReceiptClaim; onClose: () => void }) {
  const store = usePaymentsStore();
  // Any operation running in the store disables the deciding buttons, not just one begun in this
  // dialog. Close stays usable throughout.
  const busy = usePayments((state) => state.busy !== null);
  // A claim may come without an analysis or a transcription, so both are read with guards below.
  // The lines feed the rows and also the encoded total, which is summed here and can therefore
  // differ from the declared total in the strip above it.
  const { receipt_analysis: analysis, paper_transcription: paper, lines } = claim;
  const { is_family } = useLoadedWorkspace();
  const state = claimPill(claim);
  // A claim that hasn't been analyzed reads “Analysis: pending” in the warning tone, so it can't
  // pass for one of low risk.
  const risk = analysis?.risk ?? 'pending';
  // The hook returns a function together with the element that belongs to it. The element has to
  // stay in the tree below for as long as review may be called.
  const { review, confirmationModal } = useClaimReview();
  const decide = async (decision: Decision) => {
    // A falsy answer leaves the dialog open with the claim still in view, so another decision can
    // be made without finding it again.
    if (await review(claim, decision)) onClose();
  };
  return (
    <ModalDialog
      open
      size="lg"
      className="claim-audit"
      eyebrow="Receipt audit"
      title={claim.system_receipt_number || 'Payment receipt'}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Close</Button>
          {claim.can_review && (
            <Button
              disabled={busy}
              onClick={() => openDialog(store, { kind: 'distribute', claim: claim.id })}
            >
              Distribute
            </Button>
          )}
          {(claim.can_review || claim.can_take_back) && (
            <Button variant="danger" disabled={busy} onClick={() => void decide('reject')}>
              Reject
            </Button>
          )}
          {claim.can_review && (
            <Button variant="primary" disabled={busy} onClick={() => void decide('approve')}>
              Approve
            </Button>
          )}
        </>
      }
    >
      <div className="claim-audit__head">
        <VerificationQr value={claim.qr_url} receipt={claim.system_receipt_number} />
        <div>
          <Badge tone={state.tone}>{state.text}</Badge>
          {claim.reviewed_at && (
            <p>
              Decided by {claim.reviewed_by}, {momentText(claim.reviewed_at)}
            </p>
          )}
          {!is_family && (
            <>
              <Badge tone={tones[risk] ?? 'warning'}>Analysis: {risk}</Badge>
              <h3>Explainable receipt analysis</h3>
              {analysis?.method && <p>{analysis.method}</p>}
              <p>
                Risk signals assist the reviewer; they never approve, reject, or modify a payment
                automatically.
              </p>
            </>
          )}
        </div>
      </div>
      <div className="metric-strip">
        <MetricTile label="Declared total" value={pesoText(claim.total_amount)} />
        <MetricTile label="Printed receipt" value={claim.external_receipt_number || 'Not recorded'} />
        <MetricTile label="Payment date" value={dueDateText(claim.payment_date)} />
      </div>
      {claim.remarks && <p>Notes: {claim.remarks}</p>}
      {analysis?.signals?.map(({ code, severity, label, detail }) => (
        <Notice key={code} tone={severity === 'high' ? 'danger' : 'warning'} title={label}>
          {detail}
        </Notice>
      ))}
      <h3>Itemized contribution and family distribution</h3>
      <AmountLines
        lines={lines.map((line) => ({
          what: line.title,
          about: `${line.learner_name || 'Linked learner'} · ${line.section_name || line.lrn} · ${line.is_per_parent ? 'one household charge' : 'learner charge'}`,
          amount: pesoText(line.amount),
        }))}
        total={{
          what: <strong>Total encoded in Nimbra</strong>,
          amount: moneyText(sumOf(lines, ({ amount }) => amount)),
        }}
      />
      {paper && <Transcription paper={paper} />}
      <p>
        {claim.has_evidence && (
          <Button onClick={() => void openClaimEvidence(store, claim)}>Inspect uploaded receipt</Button>
        )}{' '}
        {claim.qr_url && (
          <a href={claim.qr_url} target="_blank" rel="noreferrer">
            Open QR receipt
          </a>
        )}
      </p>
      {!is_family && (
        <Notice>
          Compare every handwritten item with the breakdown before approval. Reject the claim if the uploaded
          receipt total or particulars do not match the encoded lines.
          {claim.can_review && ' Once approved, a receipt that isn’t for the GPTA alone can’t be taken back.'}
        </Notice>
      )}
      {confirmationModal}
    </ModalDialog>
  );
}

/**
 * Sets the learners named on the paper beside the items written on it. Each learner is matched by
 * id to a suggested amount, while the total in the heading is the transcribed one and isn't added
 * up from either list. A missing list of learners or items gives an empty column.
 */
function Transcription({ paper }: { paper: PaperTranscription }) {
  // Both the suggestion and its list may be missing. Either way the list is empty, and every
  // learner then reads “Unallocated”.
  const guard = paper.suggested_distribution?.guard ?? [];
  return (
    <section>
      <p className="eyebrow">Transcribed from uploaded paper</p>
      <h3>Names and handwritten distribution {pesoText(paper.total)}</h3>
      <div className="form-grid">
        <div>
          <h4>Named learners and safe allocation</h4>
          <AmountLines
            lines={(paper.learners ?? []).map(({ student_id, name, grade_section }) => {
              // Both ids are turned into numbers because the comparison is strict: '17' on one
              // side still finds 17 on the other. If a learner has several entries, the first is
              // the one shown.
              const share = guard.find((other) => Number(other.student_id) === Number(student_id));
              // The test is on the entry and not on its amount, so a share of 0 is still printed
              // as a Guard amount. Only a learner without an entry reads “Unallocated”.
              return {
                what: `${name} ${grade_section ?? ''}`,
                about: 'CVO needs clarification',
                amount: share ? `Guard ${pesoText(share.amount)}` : 'Unallocated',
              };
            })}
          />
        </div>
        <div>
          <h4>Paper particulars</h4>
          <AmountLines
            lines={(paper.items ?? []).map(({ label, amount }) => ({
              what: label,
              amount: pesoText(amount),
            }))}
          />
        </div>
      </div>
      {paper.warning && (
        <Notice tone="warning" title="Distribution requires review">
          {paper.warning}
        </Notice>
      )}
    </section>
  );
}
