/*
 * Shows the cash that still has to be remitted and the remittances made so far, with their review.
 * Held payments are worked out from the notices of the workspace, remittances come as a list of
 * their own, and either is enough for the card to appear. Preparing a remittance opens a dialog
 * through the store, and approving or returning one goes to reviewRemittance. A link to a
 * remittance makes the table turn to its page.
 */
import { momentText } from '@/app/dates/clock';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { moneyText, pesoText, sumOf } from '../money';
import { reviewRemittance } from '../operations/cash';
import { openDialog, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { Remittance } from '../records';
import { dueDateText, remittancePill, titleCaseCode } from '../rules/labels';
import { remittablePayments } from '../rules/notices';
import { remittanceRow, useSoughtRemittance } from './useSoughtRemittance';

/**
 * Used both for the table and for finding the page of a sought remittance. The two have to agree:
 * with 8 to a page, the tenth is on page 2.
 */
const pageSize = 8;

/** The way of the cash from the teachers to the treasurer. */
export function CustodyTrail() {
  const store = usePaymentsStore();
  const remittances = usePayments((state) => state.remittances);
  const isUnasked = usePayments((state) => state.isUnasked);
  // One write at a time: both review buttons rest until the running one has ended.
  const busy = usePayments((state) => state.busy !== null);
  const held = remittablePayments(useLoadedWorkspace().categories);
  // Every held payment falls into exactly one of the two lists, so no amount is told twice. A
  // missing collector_left counts as not left.
  const own = held.filter(({ collector_left }) => !collector_left);
  // The sum below takes in each of these payments, but a collector's name is listed once, however
  // many payments they received.
  const leftBehind = held.filter(({ collector_left }) => collector_left);
  // Gets the whole list, not one page of it, since the sought remittance may be on any page.
  const [page, setPage] = useSoughtRemittance(remittances, pageSize);
  // Held cash alone keeps the card, with its warning and the button but no table. Remittances
  // alone keep the table, without the button.
  if (remittances.length === 0 && held.length === 0) return null;
  return (
    <Card
      eyebrow="Cash custody trail"
      title="Teacher remittances to the GPTA treasurer"
      actions={
        held.length > 0 && (
          <Button size="sm" onClick={() => openDialog(store, { kind: 'remit' })}>
            Prepare remittance
          </Button>
        )
      }
    >
      <p>
        Cash remains accountable to the teacher until the GPTA treasurer approves the remittance. Only an
        approved remittance makes a GPTA contribution officially paid, and its approval can’t be taken back.
      </p>
      {own.length > 0 && (
        <Notice tone="warning">
          {moneyText(sumOf(own, ({ amount }) => amount))} is currently held by you and available for
          remittance.
        </Notice>
      )}
      {leftBehind.length > 0 && (
        <Notice tone="warning">
          {moneyText(sumOf(leftBehind, ({ amount }) => amount))} was received by staff who can’t remit it:{' '}
          {[...new Set(leftBehind.map(({ collector }) => collector))].join(', ')}. Remit it for them.
        </Notice>
      )}
      {remittances.length > 0 && (
        <RecordTable
          className="payment-rows"
          columns={columns}
          rows={remittances}
          reading={{ data: remittances, isUnasked }}
          keyOf={({ id }) => id}
          page={page}
          onPage={setPage}
          pageSize={pageSize}
          actions={(remittance) =>
            remittance.can_review && (
              <>
                <Button
                  size="sm"
                  variant="primary"
                  disabled={busy}
                  onClick={() => void reviewRemittance(store, remittance, 'approve')}
                >
                  Approve
                </Button>{' '}
                <Button
                  size="sm"
                  disabled={busy}
                  onClick={() => void reviewRemittance(store, remittance, 'reject')}
                >
                  Return
                </Button>
              </>
            )
          }
          empty={{ title: 'No remittances' }}
        />
      )}
    </Card>
  );
}

/**
 * No column sorts, so rows stand in the order of the store's list. The page of a sought remittance
 * can therefore be told from its place in that list.
 */
const columns: RecordColumn<Remittance>[] = [
  {
    label: 'Remittance',
    // The id comes from the same function that useSoughtRemittance offers for finding the row. A
    // tabIndex of -1 lets a script focus the number, which plain text wouldn't allow, without
    // adding a stop for the Tab key.
    cell: ({ id, remittance_number, date, method, remarks }) => (
      <>
        <strong id={remittanceRow(id)} tabIndex={-1}>
          {remittance_number}
        </strong>
        <small>
          {dueDateText(date)} · {titleCaseCode(method)}
        </small>
        {remarks && <small>Notes: {remarks}</small>}
      </>
    ),
  },
  { label: 'Teacher', cell: ({ remitted_by }) => remitted_by?.name ?? 'Teacher' },
  {
    label: 'Allocations',
    // The collection id is the key, so a payment may stand only once in a remittance.
    cell: ({ lines }) => (
      <ul>
        {lines.map((line) => (
          <li key={line.collection_id}>
            {line.student_name} · {line.payment_title}: {pesoText(line.amount)}
          </li>
        ))}
      </ul>
    ),
  },
  { label: 'Total', cell: ({ total_amount }) => pesoText(total_amount) },
  {
    label: 'Custody status',
    // The treasurer and the moment of review are each left out when the remittance doesn't have
    // them, which leaves the badge alone.
    cell: (remittance) => {
      const { text, tone } = remittancePill(remittance);
      return (
        <>
          <Badge tone={tone}>{text}</Badge> {remittance.treasurer?.name}
          {remittance.reviewed_at && <small>{momentText(remittance.reviewed_at)}</small>}
        </>
      );
    },
  },
];
