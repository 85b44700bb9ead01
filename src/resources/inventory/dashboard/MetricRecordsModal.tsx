/*
 * Lists the records behind one dashboard figure in a dialog, with a search and pages of ten. The
 * metric's label picks the source to load from, the answer is turned into uniform lines, and the
 * table shows those that match. Depending on the kind of record, the search is done by the server
 * or here in the browser. Pressing a line closes this dialog and opens the record's own.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { finderOf } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { dashboardDrilldownSources } from '../dashboardFigures';
import { RecordName } from '../RecordName';
import type { RecordOpeners } from '../records/openers';
import { figureIcon } from './figureIcon';
import { type FigureLine, figureLines } from './figureLines';
import './MetricRecordsModal.css';

/**
 * The label is more than a heading: it also selects the source and the icon. The value is the
 * tile's figure and can differ from the number of records: a total quantity of 500 spread over 40
 * items reads 500 in the title and 40 in the footer.
 */
export type Metric = { label: string; value: number; description: string };

type Props = { metric: Metric; onClose: () => void; records: RecordOpeners };

/**
 * The most records asked for in one load. The table pages within these, so of 250 items the first
 * 100 can be reached and the footer says 100 of 250; a search brings up others.
 */
const longest = 100;

const columns: RecordColumn<FigureLine>[] = [
  { label: 'Record', cell: ({ record, name }) => <RecordName record={record} name={name} /> },
  { label: 'Type / code', cell: ({ code }) => code || 'Inventory record' },
  { label: 'Location / borrower', cell: ({ place }) => place || '—' },
  { label: 'Quantity / status', cell: ({ state }) => state },
  { label: 'Connected details', cell: ({ open, details }) => (open ? details : '—') },
];

/** The records behind a figure. */
export function MetricRecordsModal({ metric: { label, value, description }, onClose, records }: Props) {
  // A label without a source gives undefined. The load then yields no data, and the table has no
  // lines to show.
  const source = dashboardDrilldownSources[label];
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  // The request depends on this value and not on the raw text, while the filter for categories and
  // locations uses the raw text directly.
  const q = useSettled(search);
  const { data, error, loading, reload } = useLoad(
    async (signal) => source?.({ per_page: longest, q }, signal),
    [label, q],
    { fallback: 'Supporting inventory records could not be loaded.' },
  );
  const lines = data ? figureLines(data, records) : [];
  // The server searches items and transactions, of which there may be more than are shown.
  const isWhole = data?.kind === 'category' || data?.kind === 'location';
  // Categories and locations come complete, whatever was asked, so the text is applied here. For
  // the other kinds it isn't applied again, as that could drop rows which the server matched by a
  // field that no column shows.
  const finds = finderOf(isWhole ? search : '');
  const matching = lines.filter(({ name, code, place, state }) => finds(name, code, place, state));

  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Inventory dashboard records"
      title={`${label} · ${grouped(value)}`}
      unsaved={false}
      onClose={onClose}
      footer={
        <>
          {data && (
            <span>
              Showing {grouped(lines.length)} of {grouped(data.total)} connected records
            </span>
          )}
          <Button onClick={onClose}>Close</Button>
        </>
      }
    >
      <div className="metric-records">
        <Notice icon={figureIcon(label)} title={label}>
          {description} Select a row to open the related item, borrower, or inventory context.
        </Notice>
        <SearchBox
          label="Search supporting records"
          placeholder="Search record, code, location, borrower, or status"
          value={search}
          onChange={(text) => {
            setSearch(text);
            // A narrower search may leave fewer pages than the one being viewed, so each change of
            // the text starts again from the first.
            setPage(1);
          }}
        />
        {loading || error ? (
          <StatePanel
            type={error ? 'error' : 'loading'}
            title={error ? undefined : 'Loading supporting records'}
            message={error}
            onRetry={reload}
          />
        ) : (
          <RecordTable<FigureLine>
            columns={columns}
            rows={matching}
            keyOf={({ id }) => id}
            page={page}
            onPage={setPage}
            pageSize={10}
            onOpen={({ open }) => {
              // A transaction without a known borrower has nothing to open. The check comes before
              // closing, so that such a press leaves the dialog as it was.
              if (!open) return;
              onClose();
              open();
            }}
            empty={{ title: 'No supporting records exist in the current school and school-year scope.' }}
          />
        )}
      </div>
    </ModalDialog>
  );
}
