/*
 * Pairs an optional bar chart with a paged table of records in a dialog. The caller supplies the
 * rows, their texts and the callbacks, while the page number is kept here and starts at 1 on each
 * mount.
 */
import { useState } from 'react';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { RecordTable } from '@/app/ui/table/RecordTable';
import type { ChartData } from '../records';
import { textColumns } from './textColumns';
import type { RecordTexts } from './useRecordList';

type Props<Row> = {
  title: string;
  chart?: { title: string; data: ChartData };
  records: readonly Row[];
  textsOf(record: Row): RecordTexts;
  onOpen(record: Row): void;
  onClose(): void;
};

/** The records behind a figure of the list. */
export function AnalyticsDialog<Row extends { id: number }>(props: Props<Row>) {
  const { title, chart, records, textsOf, onOpen, onClose } = props;
  const [page, setPage] = useState(1);

  // Serves the columns and the rows alike. Closing comes first: if the caller keeps both in one
  // state, the opened record is what remains.
  function open(record: Row) {
    onClose();
    onOpen(record);
  }

  return (
    <ModalDialog open size="xl" eyebrow="Filtered analytics" title={title} onClose={onClose}>
      {chart && chart.data.length > 0 && <MiniBarChart {...chart} tone="teal" />}
      <RecordTable
        columns={textColumns(textsOf, open, { blank: '—' })}
        rows={records}
        keyOf={({ id }) => id}
        onOpen={open}
        nameOpens
        page={page}
        onPage={setPage}
        pageSize={15}
        empty={{ title: 'No matching records' }}
      />
    </ModalDialog>
  );
}
