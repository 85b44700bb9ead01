/*
 * Shows the receipt claims as a paged, sortable table from which staff can open, approve or reject
 * each one. The claims come from the payments store, while opening one only writes its id to the
 * address. A decision goes through useClaimReview, whose confirmation modal is rendered beside the
 * table, and the buttons for it rest while the store has a write under way. The cells that look up
 * learners need a loaded workspace, so the queue may only be rendered once there is one.
 */
import { CircleCheck, CircleX, Eye, Image, QrCode } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { Decision } from '../api';
import { useClaimReview } from '../dialogs/useClaimReview';
import { centavosOf, pesoText } from '../money';
import { openClaimEvidence } from '../operations/receipts';
import { useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { ReceiptClaim } from '../records';
import { claimPill, dueDateText, riskPill } from '../rules/labels';
import { useSort } from './useSort';

/**
 * Entries stand in the order of the sortable columns below, because a sort is chosen by position:
 * entry 3 is the total, as is column 3. Moving a column means moving its entry here too. The total
 * goes through centavosOf, so that amounts are compared as money rather than in the form they
 * arrive in.
 */
const sorts: ((claim: ReceiptClaim) => string | number | null | undefined)[] = [
  ({ lines }) => lines[0]?.learner_name,
  ({ payment_date }) => payment_date,
  ({ lines }) => lines.length,
  ({ total_amount }) => centavosOf(total_amount),
  ({ status }) => status,
];

/**
 * The position of payment_date in sorts, counted from zero; it has to follow that entry when the
 * order changes.
 */
const byDate = 1;

/** The open claim stands in the address, where notifications lead too. */
function useOpenClaim() {
  const [, setParams] = useSearchParams();
  // Setting the parameters this way drops the others, so a notice or payment in the address gives
  // way to the claim: claim 3 leaves just ?submission=3. With replace, going back leaves the page
  // instead of stepping through every claim that was opened.
  return ({ id }: ReceiptClaim) => setParams({ submission: String(id) }, { replace: true });
}

/** Receipts that came in, and those that wait for a second pair of eyes. */
export function ClaimQueue() {
  const claims = usePayments((state) => state.claims);
  const isUnasked = usePayments((state) => state.isUnasked);
  const open = useOpenClaim();
  const [page, setPage] = useState(1);
  const { sorted, ...sorting } = useSort(sorts, byDate);
  const { review, confirmationModal } = useClaimReview();
  // Stands after the hooks, since React needs the same hooks to run on each render, also when the
  // last claim disappears.
  if (claims.length === 0) return null;
  return (
    <Card eyebrow="Paper and virtual receipts" title="Receipt audit queue">
      <RecordTable
        className="payment-rows"
        {...sorting}
        columns={columns}
        rows={sorted(claims)}
        reading={{ data: claims, isUnasked }}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={8}
        onOpen={open}
        actions={(claim) => <ClaimActions claim={claim} onOpen={() => open(claim)} onReview={review} />}
        empty={{ title: 'No receipts' }}
      />
      {confirmationModal}
    </Card>
  );
}

const columns: RecordColumn<ReceiptClaim>[] = [
  {
    label: 'Student name / LRN',
    sorts: true,
    cell: (claim) => <ClaimLearner claim={claim} />,
  },
  {
    label: 'Receipt # / date',
    sorts: true,
    // An empty external number counts as missing here, like null, and the system's own number is
    // shown instead.
    cell: (claim) => (
      <>
        <strong>{claim.external_receipt_number || claim.system_receipt_number}</strong>
        <small>{dueDateText(claim.payment_date)}</small>
      </>
    ),
  },
  { label: 'Allocation', sorts: true, cell: (claim) => <ClaimBreakdown claim={claim} /> },
  { label: 'Total amount', sorts: true, cell: ({ total_amount }) => pesoText(total_amount) },
  {
    label: 'Status',
    sorts: true,
    // The status badge is always there; the second one appears only when riskPill returns
    // something for the claim.
    cell: (claim) => {
      const { text, tone } = claimPill(claim);
      const risk = riskPill(claim);
      return (
        <>
          <Badge tone={tone}>{text}</Badge> {risk && <Badge tone={risk.tone}>{risk.text}</Badge>}
        </>
      );
    },
  },
  { label: 'Evidence / QR', cell: (claim) => <ClaimEvidence claim={claim} /> },
];

/**
 * The first allocation stands for the whole claim. With two lines the cell shows the first
 * learner's name and "2 allocations"; with one line it shows that learner's LRN, or "No LRN" when
 * it is empty. Without lines, or when the learner isn't among the loaded students, the photo
 * counts as not ready.
 */
function ClaimLearner({ claim: { lines } }: { claim: ReceiptClaim }) {
  const { students } = useLoadedWorkspace();
  const [first] = lines;
  const learner = students.find(({ id }) => id === first?.student_id);
  return (
    <PersonIdentityCell
      learnerId={first?.student_id}
      ready={learner?.profile_photo_ready === true}
      name={first?.learner_name ?? 'Multiple learners'}
      meta={lines.length > 1 ? `${lines.length} allocations` : first?.lrn || 'No LRN'}
    />
  );
}

function ClaimBreakdown({ claim }: { claim: ReceiptClaim }) {
  const open = useOpenClaim();
  return (
    <Button size="sm" variant="quiet" onClick={() => open(claim)}>
      <span>
        {counted(claim.lines.length, 'item')} <small>View breakdown</small>
      </span>
    </Button>
  );
}

/**
 * The image and the QR link depend on separate fields, so a claim may show both, and one without
 * an image can still have its link. The image is opened through the store's operation and not
 * awaited here.
 */
function ClaimEvidence({ claim }: { claim: ReceiptClaim }) {
  const store = usePaymentsStore();
  return (
    <>
      {claim.has_evidence ? (
        <IconButton
          icon={Image}
          label="View uploaded receipt"
          onClick={() => void openClaimEvidence(store, claim)}
        />
      ) : (
        <small>Staff entry · no image</small>
      )}
      {claim.qr_url && (
        <a
          className="icon-button icon-button--md"
          href={claim.qr_url}
          target="_blank"
          rel="noreferrer"
          aria-label="Open QR receipt"
        >
          <QrCode size={19} aria-hidden />
        </a>
      )}
    </>
  );
}

/**
 * onOpen is already bound to the row's claim, whereas onReview gets the claim together with the
 * decision.
 */
type ActionProps = {
  claim: ReceiptClaim;
  onOpen: () => void;
  onReview: (claim: ReceiptClaim, decision: Decision) => void;
};

/**
 * Rejecting is offered in two cases, approving in one: a claim with only can_take_back set was
 * decided before and can merely be undone. Both buttons are disabled during any write of the
 * store, because write() turns away a second one without a message. Looking at the details changes
 * nothing on the server and stays possible.
 */
function ClaimActions({ claim, onOpen, onReview }: ActionProps) {
  const busy = usePayments((state) => state.busy !== null);
  return (
    <>
      <IconButton size="sm" icon={Eye} label="View rich receipt details" onClick={onOpen} />
      {claim.can_review && (
        <IconButton
          size="sm"
          icon={CircleCheck}
          label="Approve receipt"
          disabled={busy}
          onClick={() => onReview(claim, 'approve')}
        />
      )}
      {(claim.can_review || claim.can_take_back) && (
        <IconButton
          size="sm"
          icon={CircleX}
          label="Reject receipt"
          disabled={busy}
          onClick={() => onReview(claim, 'reject')}
        />
      )}
    </>
  );
}
