/*
 * Shows medicines page by page with their stock, reorder level and expiry, and lets one be opened
 * for editing. The parent chooses which medicines come in; the page number is the one thing kept
 * here.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { IconButton } from '@/app/ui/IconButton';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { ClinicMedicine } from '../records';
import { formatHealthDate } from '../texts';
import { isLow } from './stock';

type Props = {
  medicines: readonly ClinicMedicine[];
  /** Only some are shown. */
  onShowAll?: () => void;
  /**
   * Serves both the table's own opening and the pencil button, so the two lead to the same place.
   */
  onOpen: (medicine: ClinicMedicine) => void;
};

/**
 * onShowAll doubles as the sign that the list is filtered: with it the card is titled 'Low stock'
 * and offers the way back, without it the title is 'Clinic stock'.
 */
export function ClinicStock({ medicines, onShowAll, onOpen }: Props) {
  // Lasts as long as the component is mounted, so a caller that swaps the list has to remount it
  // to get back to page 1.
  const [page, setPage] = useState(1);
  const columns: RecordColumn<ClinicMedicine>[] = [
    {
      label: 'Medicine',
      // The second line takes the generic name, else the common uses, else a dash; an empty string
      // counts as missing.
      cell: ({ medicine_name, generic_name, common_uses }) => (
        <>
          {medicine_name}
          <small>{generic_name || common_uses || '—'}</small>
        </>
      ),
    },
    {
      label: 'Type / unit',
      cell: ({ medicine_type, unit }) => (
        <>
          {medicine_type || '—'}
          <small>{unit}</small>
        </>
      ),
    },
    {
      label: 'Stock',
      // Takes the whole medicine because isLow does. The page picks its low stock with the same
      // test, so badge and filter agree.
      cell: (medicine) => (
        <>
          {medicine.stock_quantity} {isLow(medicine) && <Badge tone="warning">Low stock</Badge>}
        </>
      ),
    },
    { label: 'Reorder', cell: ({ reorder_level }) => reorder_level },
    { label: 'Expiry', cell: ({ expiry_date }) => formatHealthDate(expiry_date) },
  ];
  return (
    <Card
      title={onShowAll ? 'Low stock' : 'Clinic stock'}
      aside={<p className="eyebrow">Select a medicine to update its non-transactional details.</p>}
      actions={onShowAll && <Button onClick={onShowAll}>Show all medicines</Button>}
    >
      <RecordTable<ClinicMedicine>
        columns={columns}
        rows={medicines}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        onOpen={onOpen}
        nameOpens
        actions={(medicine) => (
          <IconButton
            size="sm"
            icon={Pencil}
            label={`Update ${medicine.medicine_name}`}
            onClick={() => onOpen(medicine)}
          />
        )}
        empty={{
          title: 'No medicines added',
          message: 'Add a medicine, then record stock received to begin tracking clinic inventory.',
        }}
      />
    </Card>
  );
}
