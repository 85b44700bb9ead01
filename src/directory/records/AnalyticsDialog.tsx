import { useState } from 'react';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { NameButton } from '@/app/ui/NameButton';
import { RecordTable } from '@/app/ui/table/RecordTable';
import type { DirectoryRecords, DirectoryType } from '../records';
import type { DirectoryKind } from './kinds';
import type { Directory } from './useDirectory';
import type { RecordActions } from './useRecordActions';

type Props<Type extends DirectoryType> = {
  title: string;
  kind: DirectoryKind<Type>;
  directory: Directory<Type>;
  actions: RecordActions<Type>;
};

const heads = ['Name', 'Reference', 'Assignment / type', 'Details'];

/** The records behind a figure of the list. */
export function AnalyticsDialog<Type extends DirectoryType>({
  title,
  kind,
  directory,
  actions,
}: Props<Type>) {
  const [page, setPage] = useState(1);
  const chart = kind.chart(directory.summary, directory.shown);
  return (
    <ModalDialog open size="xl" eyebrow="Filtered analytics" title={title} onClose={actions.close}>
      {chart.data.length > 0 && <MiniBarChart title={chart.title} tone="teal" data={chart.data} />}
      <RecordTable
        columns={heads.map((label, index) => ({
          label,
          cell: (record: DirectoryRecords[Type]) => {
            const text = kind.texts(record)[index] || '—';
            if (index > 0) return text;
            const open = () => {
              actions.close();
              actions.openRecord(record);
            };
            return <NameButton onClick={open}>{text}</NameButton>;
          },
        }))}
        rows={directory.shown}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={15}
        empty={{ title: 'No matching records' }}
      />
    </ModalDialog>
  );
}
