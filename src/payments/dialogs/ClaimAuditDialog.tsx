import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { MetricTile } from '@/app/ui/MetricTile';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { VerificationQr } from '@/forms/VerificationQr';
import type { Decision } from '../api';
import { moneyText, pesoText, sumOf } from '../money';
import { openClaimEvidence, reviewReceiptClaim } from '../operations/receipts';
import { openDialog, usePayments, usePaymentsStore } from '../operations/store';
import type { PaperTranscription, ReceiptClaim } from '../records';
import { dueDateText } from '../rules/labels';
import './ClaimAuditDialog.css';

const tones: Record<string, 'success' | 'danger'> = { low: 'success', high: 'danger' };

/** A receipt beside what was entered for it, before somebody decides. */
export function ClaimAuditDialog({ claim, onClose }: { claim: ReceiptClaim; onClose: () => void }) {
  const store = usePaymentsStore();
  const busy = usePayments((state) => state.busy !== null);
  const { receipt_analysis: analysis, paper_transcription: paper, lines } = claim;
  const risk = analysis?.risk ?? 'pending';
  const decide = async (decision: Decision) => {
    if (await reviewReceiptClaim(store, claim, decision)) onClose();
  };
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Receipt audit"
      title={claim.system_receipt_number || 'Payment receipt'}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Close</Button>
          {claim.can_review && (
            <>
              <Button
                disabled={busy}
                onClick={() => openDialog(store, { kind: 'distribute', claim: claim.id })}
              >
                Distribute
              </Button>
              <Button variant="danger" disabled={busy} onClick={() => void decide('reject')}>
                Reject
              </Button>
              <Button variant="primary" disabled={busy} onClick={() => void decide('approve')}>
                Approve
              </Button>
            </>
          )}
        </>
      }
    >
      <div className="claim-audit__head">
        <VerificationQr value={claim.qr_url} receipt={claim.system_receipt_number} />
        <div>
          <Badge tone={tones[risk] ?? 'warning'}>Analysis: {risk}</Badge>
          <h3>Explainable receipt analysis</h3>
          {analysis?.method && <p>{analysis.method}</p>}
          <p>
            Risk signals assist the reviewer; they never approve, reject, or modify a payment automatically.
          </p>
        </div>
      </div>
      <div className="payment-tiles">
        <MetricTile label="Declared total" value={pesoText(claim.total_amount)} />
        <MetricTile label="Printed receipt" value={claim.external_receipt_number || 'Not recorded'} />
        <MetricTile label="Payment date" value={dueDateText(claim.payment_date)} />
      </div>
      {analysis?.signals?.map(({ code, severity, label, detail }) => (
        <Notice key={code} tone={severity === 'high' ? 'danger' : 'warning'} title={label}>
          {detail}
        </Notice>
      ))}
      <h3>Itemized contribution and family distribution</h3>
      <ul className="claim-audit__lines">
        {lines.map((line) => (
          <li key={`${line.payment_category_id} ${line.student_id}`}>
            <span>
              <strong>{line.title}</strong>{' '}
              <small>
                {line.learner_name || 'Linked learner'} · {line.section_name || line.lrn} ·{' '}
                {line.is_per_parent ? 'one household charge' : 'learner charge'}
              </small>
            </span>
            <span>{pesoText(line.amount)}</span>
          </li>
        ))}
        <li>
          <strong>Total encoded in Nimbra</strong>
          <strong>{moneyText(sumOf(lines, ({ amount }) => amount))}</strong>
        </li>
      </ul>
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
      <Notice>
        Compare every handwritten item with the breakdown before approval. Reject the claim if the uploaded
        receipt total or particulars do not match the encoded lines.
      </Notice>
    </ModalDialog>
  );
}

function Transcription({ paper }: { paper: PaperTranscription }) {
  const guard = paper.suggested_distribution?.guard ?? [];
  return (
    <section>
      <p className="eyebrow">Transcribed from uploaded paper</p>
      <h3>Names and handwritten distribution {pesoText(paper.total)}</h3>
      <div className="form-grid">
        <div>
          <h4>Named learners and safe allocation</h4>
          <ul>
            {paper.learners?.map((learner) => {
              const share = guard.find(({ student_id }) => Number(student_id) === Number(learner.student_id));
              return (
                <li key={`${learner.student_id} ${learner.name}`}>
                  <strong>{learner.name}</strong> {learner.grade_section}{' '}
                  {share ? `Guard ${pesoText(share.amount)}` : 'Unallocated'}{' '}
                  <small>CVO needs clarification</small>
                </li>
              );
            })}
          </ul>
        </div>
        <div>
          <h4>Paper particulars</h4>
          <ul>
            {paper.items?.map(({ label, amount }) => (
              <li key={label}>
                {label} {pesoText(amount)}
              </li>
            ))}
          </ul>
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
