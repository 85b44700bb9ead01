/*
 * Shows a metric of the register in a dialog, with a short table of its records. The dialog holds
 * no state: it is open for as long as the caller renders it, and opening a record, applying the
 * filter and closing are passed back through callbacks.
 */
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { RecordTable } from '@/app/ui/table/RecordTable';
import type { AnecdotalRecordView } from '../records';
import { summaryColumns } from './registerColumns';
import type { Metric } from './registerRules';

/**
 * The most rows the table gets. The footer shows the metric's own `value` instead, so a figure of
 * 40 can stand under 12 rows.
 */
const shown = 12;

type Props = {
  metric: Metric;
  onOpen: (record: AnecdotalRecordView) => void;
  onApply: () => void;
  onClose: () => void;
};

/** The first records behind a figure of the register. */
export function MetricDialog({ metric: { label, value, records }, onOpen, onApply, onClose }: Props) {
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Interactive anecdotal summary"
      title={label}
      onClose={onClose}
      footer={
        <>
          <span className="anecdotal-count">{grouped(value)} record(s) in this view</span>
          <Button onClick={onClose}>Close</Button>
          <Button variant="primary" onClick={onApply}>
            Apply to register
          </Button>
        </>
      }
    >
      <p>Select a record for its people, incident context, workflow timeline, and permitted actions.</p>
      <RecordTable<AnecdotalRecordView>
        label={label}
        columns={summaryColumns}
        rows={records.slice(0, shown)}
        keyOf={({ id = '' }) => id}
        onOpen={onOpen}
        empty={{ title: 'No records in this view' }}
      />
    </ModalDialog>
  );
}
