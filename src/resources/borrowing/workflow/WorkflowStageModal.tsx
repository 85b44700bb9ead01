/*
 * Shows a page of the requests in a workflow stage and lets the user open one or act on several.
 * The stage's entry in workflowStages supplies the list to read, the extra query fields, the mode
 * and the bulk actions. Loaded rows feed the selection, the selection feeds actOnAll, and a sent
 * action leads back to a fresh load and to onUpdated. Requests with an action still waiting to be
 * sent are kept out of the selection throughout.
 */
import { useState } from 'react';
import { isNativeShell } from '@/app/config/config';
import { momentText } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { RecordTable } from '@/app/ui/table/RecordTable';
import type { InventoryPerson } from '../../inventory/api';
import { SelectionBar } from '../../SelectionBar';
import { useActions } from '../../useActions';
import { useKeptLoad } from '../../useKeptLoad';
import { useSelection } from '../../useSelection';
import { type BorrowingRequest, type DeskFilters, listDesk } from '../api';
import { useUnsentActions } from '../useUnsentActions';
import { stageColumns } from './stageColumns';
import { type BulkAction, type WorkflowStage, workflowStages } from './stages';
import { stageTexts } from './texts';
import { useWorkflow } from './useWorkflow';

type Props = {
  /** The figure that was pressed. */
  workflow: { stage: WorkflowStage; title: string; value?: number };
  /** Of the page. */
  filters: Pick<DeskFilters, 'q' | 'location_id' | 'from' | 'to'>;
  onClose: () => void;
  onOpenRecord: (row: BorrowingRequest, mode: 'releases' | 'returns') => void;
  onPerson: (person: InventoryPerson) => void;
  /** The server has changed some of the requests. */
  onUpdated: () => void;
};

const pageSize = 25;

/**
 * Typed as a Record over BulkAction, so a new action doesn't compile until it has a button here.
 */
const buttons: Record<BulkAction, { label: string; danger?: boolean }> = {
  release: { label: 'Release selected' },
  discard_release: { label: 'Discard selected', danger: true },
  approve_return: { label: 'Approve selected' },
  discard_return: { label: 'Discard selected', danger: true },
};

/** The requests behind a figure of a desk, to open or to act on together. */
export function WorkflowStageModal({ workflow, filters, onClose, onOpenRecord, onPerson, onUpdated }: Props) {
  // After list, mode and bulkActions are taken out, what remains in `stage` is spread into the
  // query below. It comes after the page's filters and so wins over a filter of the same name.
  const { list, mode, bulkActions, ...stage } = workflowStages[workflow.stage];
  const [page, setPage] = useState(1);
  const { q, location_id, from, to } = filters;
  // Holds what the request varies by: list and stage fields follow from workflow.stage, and the
  // page size is fixed. The filters are copied one by one, so other fields on the object passed in
  // don't reach the query.
  const view = { stage: workflow.stage, filters: { q, location_id, from, to }, page };
  const load = useKeptLoad(
    'workflow',
    view,
    (signal) => listDesk(list, { ...view.filters, ...stage, page, per_page: pageSize }, signal),
    { fallback: 'Workflow records could not be loaded.' },
  );
  const { data, error, loading, reload, catchUp } = load;
  const unsent = useUnsentActions();
  // An empty refusal marks an action that is still waiting. A request without an entry gives
  // undefined, and one with a refusal text gives that text; neither counts as waiting, so both can
  // be ticked.
  const waits = (id: number) => unsent.get(id)?.refusal === '';
  // Empty until the first load is in, so the code below needs no case of its own for missing data.
  const rows = data?.data.items ?? [];
  // These ids are what the selection bar works with. If requests 1, 2 and 3 are listed and 2 is
  // waiting, it gets 1 and 3, in line with canSelect in the table.
  const free = rows.map(({ id }) => id).filter((id) => !waits(id));
  // keepTicked is handed to actOnAll as onSkipped, so that requests the server left alone can stay
  // ticked for another try.
  const { selected, select, keepTicked } = useSelection(load, free);

  const actions = useActions(catchUp);
  const { actOnAll, dialogs } = useWorkflow({
    actions,
    // Reloads this list and tells the page behind it. The reload isn't awaited, so onUpdated runs
    // without waiting for the new rows.
    onSent: () => {
      void catchUp();
      onUpdated();
    },
    // Nothing has reached the server yet, so there is no reload and no onUpdated; just the ticks
    // are cleared.
    onQueued: () => select(new Set()),
  });

  // The title uses this once data is there. Until then it shows the figure that was pressed, or 0
  // if none was given.
  const total = data?.data.pagination.total ?? 0;
  // Reaches the table only if the stage has bulk actions; otherwise the rows have nothing to be
  // ticked for.
  const selection = {
    selected,
    onChange: select,
    nameOf: ({ id }: BorrowingRequest) => `request ${id}`,
    // Must agree with `free` above, or a waiting request could be ticked by hand though the bar
    // leaves it out.
    canSelect: ({ id }: BorrowingRequest) => !waits(id),
  };
  return (
    <>
      <ModalDialog
        open
        size="xl"
        eyebrow={mode === 'releases' ? 'Borrowing release' : 'Borrowing return'}
        title={`${workflow.title} · ${grouped(data ? total : (workflow.value ?? 0))}`}
        onClose={onClose}
      >
        <p>
          Records reflect the current Nimbra school, school year, and page filters. Select a borrower, item,
          or row to open its connected details.
        </p>
        {data?.cachedAt && (
          <Notice tone="warning" title="Cached workflow records">
            Showing records cached {momentText(data.cachedAt)}.{' '}
            {isNativeShell
              ? 'Actions are stored on this Android device and replayed after reconnecting.'
              : 'Reconnect to record anything.'}
          </Notice>
        )}
        {bulkActions.length > 0 && (
          <SelectionBar ids={free} selected={selected} onChange={select}>
            {bulkActions.map((action) => (
              <Button
                key={action}
                variant={buttons[action].danger ? 'danger' : 'primary'}
                disabled={selected.size === 0}
                onClick={() =>
                  actOnAll(action, [...selected].map(Number), {
                    texts: stageTexts(action, selected.size),
                    listed: rows,
                    onSkipped: keepTicked,
                  })
                }
              >
                {buttons[action].label}
              </Button>
            ))}
          </SelectionBar>
        )}
        {data && !error ? (
          <RecordTable
            columns={stageColumns(onPerson, waits)}
            rows={rows}
            total={total}
            reading={load}
            pageSize={pageSize}
            keyOf={({ id }) => id}
            page={page}
            onPage={setPage}
            selection={bulkActions.length > 0 ? selection : undefined}
            onOpen={(row) => onOpenRecord(row, mode)}
            empty={{ title: 'No records are available in this scoped workflow.' }}
          />
        ) : (
          <StatePanel
            compact
            type={error ? 'error' : 'loading'}
            title={error ? undefined : 'Loading connected records'}
            message={error}
            onRetry={reload}
            retrying={loading}
          />
        )}
      </ModalDialog>
      {dialogs}
      {actions.message}
    </>
  );
}
