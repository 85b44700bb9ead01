/*
 * Loads the clinic's medicines, transactions and learners for the current scope and shows them as
 * counts, a stock table and a transaction list. Two pieces of state steer the page: which dialog
 * is open, and whether only low stock is wanted. The dialogs report back through close, which
 * loads everything again, so lists and counts follow the server's answer and aren't adjusted here.
 */
import { ArrowLeftRight, Plus } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { getClinicMedicines } from '../api';
import type { ClinicMedicine } from '../records';
import { useHealthScope } from '../useHealthScope';
import { ClinicStock } from './ClinicStock';
import { MedicineDialog } from './MedicineDialog';
import { MedicineTransactions } from './MedicineTransactions';
import { isLow } from './stock';
import { TransactionDialog } from './TransactionDialog';

/**
 * An object opens the medicine dialog: {} for a new medicine, { medicine } for an existing one.
 * 'transaction' opens the other dialog and null means that none is open. The check at the end of
 * the page relies on {} being truthy.
 */
type Dialog = { medicine?: ClinicMedicine } | 'transaction' | null;

/** What the clinic has, and where it went. */
export function ClinicMedicinesPage() {
  const scope = useHealthScope();
  const { data, error, loading, reload } = useLoad(
    (signal) => getClinicMedicines({ scope, signal }),
    [scope.school_id, scope.school_year_id],
    { fallback: 'Medicine inventory could not be loaded.', keepAs: 'medicines' },
  );
  const [dialog, setDialog] = useState<Dialog>(null);
  const [onlyLow, setOnlyLow] = useState(false);

  /** Also after a press without a reply, which may have been done. */
  function close() {
    setDialog(null);
    void reload();
  }
  // Has to stay below the hooks, since React needs them called in the same order on each render.
  // An error replaces the page even if earlier data is at hand.
  if (!data || error) {
    return (
      <StatePanel
        type={error ? 'error' : 'loading'}
        wholePage
        title={error ? undefined : 'Loading clinic medicines'}
        message={error}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  const { medicines, transactions, students } = data;
  const low = medicines.filter(isLow);
  // With nothing low the whole stock is shown, even if onlyLow is still set. Should a reload then
  // bring a low medicine, the filter takes hold again by itself.
  const showsLow = onlyLow && low.length > 0;

  // The key on ClinicStock changes with the filter, so the table starts anew on page 1. Otherwise
  // page 3 of the full stock could carry over to a short low list.
  return (
    <WorkPage
      eyebrow="Nurse / principal controlled inventory"
      title="Medicines"
      about="Maintain clinic stock and an auditable dispensing history without changing learner master records."
      actions={
        <>
          <Button icon={Plus} onClick={() => setDialog({})}>
            Add medicine
          </Button>
          <Button
            icon={ArrowLeftRight}
            variant="primary"
            disabled={medicines.length === 0}
            onClick={() => setDialog('transaction')}
          >
            Record transaction
          </Button>
        </>
      }
      counts={
        <CountStrip
          label="The clinic's stock"
          counts={[
            {
              label: 'Active medicines',
              value: grouped(medicines.length),
              onSelect: () => setOnlyLow(false),
            },
            {
              label: 'Low stock',
              value: grouped(low.length),
              tone: low.length ? 'warning' : undefined,
              // With a count of 0 this changes nothing on screen, as showsLow stays false.
              onSelect: () => setOnlyLow(true),
            },
            { label: 'Recent transactions', value: grouped(transactions.length) },
          ]}
        />
      }
    >
      <ClinicStock
        key={String(showsLow)}
        medicines={showsLow ? low : medicines}
        onShowAll={showsLow ? () => setOnlyLow(false) : undefined}
        onOpen={(medicine) => setDialog({ medicine })}
      />
      <MedicineTransactions transactions={transactions} />
      {dialog === 'transaction' && (
        <TransactionDialog medicines={medicines} students={students} onClose={close} onSaved={close} />
      )}
      {dialog && dialog !== 'transaction' && (
        <MedicineDialog medicine={dialog.medicine} onClose={close} onChanged={close} />
      )}
    </WorkPage>
  );
}
