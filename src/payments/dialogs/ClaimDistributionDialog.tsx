/*
 * Splits the total of a receipt anew over payments and learners, beginning with the lines the
 * claim has now. The rows stay in local state while they are edited, and go to
 * saveClaimDistribution together with the claim on submit. The notices and learners on offer come
 * from the workspace in the store, or from a separate load when the page is narrowed to a grade or
 * section.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { getPaymentsWorkspace } from '../api';
import { centavosOf, moneyText, sumOf } from '../money';
import { saveClaimDistribution } from '../operations/receipts';
import { useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { ReceiptClaim } from '../records';
import type { ReceiptLine } from '../rules/breakdown';
import { payingLearners } from '../rules/households';
import { claimableNotices } from '../rules/notices';
import { PaymentForm } from './PaymentForm';
import { ReceiptLines } from './ReceiptLines';

/** Itemizes the total of a receipt anew, before it is approved. */
export function ClaimDistributionDialog({ claim, onClose }: { claim: ReceiptClaim; onClose: () => void }) {
  const store = usePaymentsStore();
  const loaded = useLoadedWorkspace();
  const schoolYearId = usePayments((state) => state.schoolYearId);
  const isNarrowed = usePayments(({ serverFilters }) =>
    Boolean(serverFilters.grade || serverFilters.section),
  );
  // The queue lists receipts of all sections, whichever one the page shows.
  const whole = useLoad(
    (signal) => getPaymentsWorkspace({ school_year_id: schoolYearId }, signal),
    [schoolYearId],
    {
      enabled: isNarrowed,
    },
  );
  // While the page is narrowed, the store's workspace is not used even as a stopgap. Until the
  // separate load has data, the form shows a loading or error panel in place of the rows.
  const workspace = isNarrowed ? whole.data : loaded;
  // The rows edit text, so ids and amounts become strings. The initializer runs once, so a claim
  // reloaded behind the dialog doesn't overwrite what was changed.
  const [lines, setLines] = useState<ReceiptLine[]>(() =>
    claim.lines.map((line) => ({
      payment_category_id: String(line.payment_category_id),
      student_id: String(line.student_id),
      amount: String(line.amount),
    })),
  );
  // The total read from the paper goes before the declared one. With || a transcribed total that
  // comes to 0 also gives way, where ?? would have kept the 0.
  const total = centavosOf(claim.paper_transcription?.total) || centavosOf(claim.total_amount);
  return (
    <PaymentForm
      size="xl"
      eyebrow="Validated allocation"
      title="Distribute paper receipt"
      submitLabel="Save distribution"
      busyLabel="Validating…"
      onSubmit={() => void saveClaimDistribution(store, claim, lines)}
      onClose={onClose}
    >
      <p>
        Paper receipt total <strong>{moneyText(total)}</strong> · Allocated{' '}
        <strong>{moneyText(sumOf(lines, ({ amount }) => amount))}</strong>
      </p>
      <p>
        Per-student payments are validated independently for each learner. Per-parent payments are charged
        once per linked household, even when siblings are listed.
      </p>
      {workspace ? (
        <ReceiptLines
          lines={lines}
          onChange={setLines}
          notices={claimableNotices(workspace)}
          students={payingLearners(workspace)}
          addLabel="Add payment allocation"
          isDistribution
        />
      ) : whole.error ? (
        <StatePanel type="error" compact message={whole.error} onRetry={() => void whole.reload()} />
      ) : (
        <StatePanel compact title="Loading payments" />
      )}
    </PaymentForm>
  );
}
