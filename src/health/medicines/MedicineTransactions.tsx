/*
 * Lists medicine transactions in a paged table, with the learner or the reason beside each stock
 * movement. The column definitions stand outside the component because they depend on the row
 * alone, and the component itself holds nothing but the page number. Rows are passed on in the
 * order in which they arrive.
 */
import { useState } from 'react';
import { directoryPersonName } from '@/app/personNames';
import { Card } from '@/app/ui/Card';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { titleCaseText } from '@/directory/recordRules';
import type { MedicineTransaction } from '../records';
import { formatHealthDate } from '../texts';

/**
 * Shows a learner's identity with the note below it, or a dash with the note for a movement that
 * names no learner.
 */
function LearnerOrReason({ entry }: { entry: MedicineTransaction }) {
  // An empty string counts as missing here, as null does: with complaint_reason '' and remarks
  // 'Broken strip', the note is 'Broken strip'.
  const note = entry.complaint_reason || entry.remarks || 'No note';
  // The last name decides, not student_id, because the identity cell needs a name to show.
  if (!entry.lastname) {
    return (
      <>
        —<small>{note}</small>
      </>
    );
  }
  return (
    <PersonIdentityCell
      learnerId={entry.student_id}
      ready={entry.profile_photo_ready}
      name={directoryPersonName(entry)}
      meta={note}
    />
  );
}

const columns: RecordColumn<MedicineTransaction>[] = [
  {
    label: 'Date',
    cell: ({ transaction_at, recorded_by }) => (
      <>
        {formatHealthDate(transaction_at)}
        <small>{recorded_by}</small>
      </>
    ),
  },
  { label: 'Medicine', cell: ({ medicine_name }) => medicine_name },
  { label: 'Type', cell: ({ transaction_type }) => titleCaseText(transaction_type) },
  { label: 'Quantity', cell: ({ quantity, unit }) => `${quantity} ${unit}` },
  { label: 'Learner / reason', cell: (entry) => <LearnerOrReason entry={entry} /> },
];

export function MedicineTransactions({ transactions }: { transactions: readonly MedicineTransaction[] }) {
  // Pages count from 1.
  const [page, setPage] = useState(1);
  return (
    <Card
      title="Recent medicine transactions"
      aside={<p className="eyebrow">Stock movements and learner dispensing entries.</p>}
    >
      <RecordTable<MedicineTransaction>
        columns={columns}
        rows={transactions}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        empty={{
          title: 'No medicine transactions yet',
          message: 'Stock receipts and dispensing history will appear here.',
        }}
      />
    </Card>
  );
}
