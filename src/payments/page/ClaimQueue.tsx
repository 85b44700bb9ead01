import { CircleCheck, CircleX, Eye, Image, QrCode } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { PersonIdentityCell } from '@/directory/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/directory/RecordTable';
import { centavosOf, pesoText } from '../money';
import { openClaimEvidence, reviewReceiptClaim } from '../operations/receipts';
import { usePayments, usePaymentsStore } from '../operations/store';
import type { ReceiptClaim } from '../records';
import { claimPill, dueDateText, riskPill } from '../rules/labels';
import { useSort } from './useSort';

const sorts: ((claim: ReceiptClaim) => string | number | null | undefined)[] = [
  ({ lines }) => lines[0]?.learner_name,
  ({ payment_date }) => payment_date,
  ({ lines }) => lines.length,
  ({ total_amount }) => centavosOf(total_amount),
  ({ status }) => status,
];

/** Receipts that came in, and those that wait for a second pair of eyes. */
export function ClaimQueue() {
  const claims = usePayments((state) => state.claims);
  const [, setParams] = useSearchParams();
  const [page, setPage] = useState(1);
  const { sorted, ...sorting } = useSort(sorts, ({ payment_date }) => payment_date);
  if (claims.length === 0) return null;
  const open = ({ id }: ReceiptClaim) => setParams({ submission: String(id) }, { replace: true });
  return (
    <Card eyebrow="Paper and virtual receipts" title="Receipt audit queue">
      <RecordTable
        {...sorting}
        columns={columns}
        rows={sorted(claims)}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={8}
        onOpen={open}
        actions={(claim) => <ClaimActions claim={claim} onOpen={() => open(claim)} />}
        empty={{ title: 'No receipts' }}
      />
    </Card>
  );
}

const columns: RecordColumn<ReceiptClaim>[] = [
  {
    label: 'Student name / LRN',
    sorts: true,
    cell: ({ lines }) => (
      <PersonIdentityCell
        learnerId={lines[0]?.student_id}
        ready={false}
        name={lines[0]?.learner_name ?? 'Multiple learners'}
        meta={lines.length > 1 ? `${lines.length} allocations` : lines[0]?.lrn || 'No LRN'}
      />
    ),
  },
  {
    label: 'Receipt # / date',
    sorts: true,
    cell: (claim) => (
      <>
        <strong>{claim.external_receipt_number || claim.system_receipt_number}</strong>{' '}
        <small>{dueDateText(claim.payment_date)}</small>
      </>
    ),
  },
  { label: 'Allocation', sorts: true, cell: ({ lines }) => counted(lines.length, 'item') },
  { label: 'Total amount', sorts: true, cell: ({ total_amount }) => pesoText(total_amount) },
  {
    label: 'Status',
    sorts: true,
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

export function ClaimEvidence({ claim }: { claim: ReceiptClaim }) {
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

function ClaimActions({ claim, onOpen }: { claim: ReceiptClaim; onOpen: () => void }) {
  const store = usePaymentsStore();
  const busy = usePayments((state) => state.busy !== null);
  return (
    <>
      <IconButton icon={Eye} label="View rich receipt details" onClick={onOpen} />
      {claim.can_review && (
        <>
          <IconButton
            icon={CircleCheck}
            label="Approve receipt"
            disabled={busy}
            onClick={() => void reviewReceiptClaim(store, claim, 'approve')}
          />
          <IconButton
            icon={CircleX}
            label="Reject receipt"
            disabled={busy}
            onClick={() => void reviewReceiptClaim(store, claim, 'reject')}
          />
        </>
      )}
    </>
  );
}
