/*
 * Lists requests one by one, with a selection bar above the table and action buttons in the rows.
 * Requests whose action still waits on the device can't be ticked and have no buttons. A row
 * button hands its record to workflow.act, while the bar hands the ticked ids to workflow.actOnAll
 * or to the printing of slips.
 */
import type { ComponentProps } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import type { RecordOpeners } from '../../inventory/records/openers';
import { PagedTable } from '../../PagedTable';
import { PrintButtons } from '../../PrintButtons';
import { SelectionBar } from '../../SelectionBar';
import { loadBorrowingSlips } from '../../slips/borrowingSlips';
import { useSelection } from '../../useSelection';
import type { BorrowingRequest } from '../api';
import { useUnsentActions } from '../useUnsentActions';
import type { useWorkflow } from '../workflow/useWorkflow';
import type { Desk } from './desks';
import { requestColumns } from './requestColumns';
import './RequestList.css';

type Table = ComponentProps<typeof PagedTable<BorrowingRequest>>;

type Props = Pick<Table, 'loading' | 'pageSize' | 'onPage' | 'empty'> & {
  list: Table['list'] & { isUnasked: boolean };
  desk: Desk;
  /** The list of what is done with: nothing is left to do but print. */
  isDone: boolean;
  /**
   * While true, the row buttons, the bulk buttons and printing are all disabled.
   */
  busy: boolean;
  workflow: ReturnType<typeof useWorkflow>;
  records: RecordOpeners;
};

/** Requests one by one, to release or take back alone or together. */
export function RequestList({ desk, isDone, busy, workflow, records, ...table }: Props) {
  const { school } = useWorkspace().nimbraContext;
  const unsent = useUnsentActions();
  // An empty refusal marks an action that is still waiting. No entry gives undefined and a refused
  // action gives its reason, so neither counts as waiting, and a refused request can be ticked and
  // sent again.
  const waits = ({ id }: BorrowingRequest) => unsent.get(id)?.refusal === '';
  const rows = table.list.data?.items ?? [];
  // With rows 4, 5 and 6 of which 5 waits, free is [4, 6]. The bar and useSelection both work from
  // it, in step with canSelect on the table.
  const free = rows.filter((row) => !waits(row)).map(({ id }) => id);
  const { selected, select, keepTicked } = useSelection(table.list, free);
  // Slips print in the order of ticking.
  const ids = [...selected].map(Number);

  // The desk decides what the buttons send: at the return desk accept sends the kind return and
  // refuse sends reject, at the release desk they send release and discard.
  function actionsOf(request: BorrowingRequest) {
    // Tested first, so a row of the done list reads Completed even if an action on it still waits.
    if (isDone) return 'Completed';
    if (waits(request)) return <Badge tone="warning">Waits on this device</Badge>;
    const { accept, refuse } = desk;
    return (
      <div className="desk-request__actions">
        <Button
          size="sm"
          variant="primary"
          disabled={busy}
          onClick={() => workflow.act({ kind: accept.kind, record: request })}
        >
          {accept.label}
        </Button>
        {desk.canRefuse(request) && (
          <Button
            size="sm"
            variant="quiet"
            disabled={busy}
            onClick={() => workflow.act({ kind: refuse.kind, record: request })}
          >
            {refuse.label}
          </Button>
        )}
      </div>
    );
  }

  return (
    <>
      <SelectionBar ids={free} selected={selected} onChange={select}>
        <PrintButtons
          slips={() => loadBorrowingSlips(ids, school ?? {})}
          print="Print selected"
          pdf="Download one PDF"
          fallback="The selected slips could not be prepared."
          disabled={ids.length === 0 || busy}
        />
        {!isDone &&
          [desk.accept, desk.refuse].map(({ bulk, bulkLabel }) => (
            <Button
              key={bulk}
              variant={bulk === desk.accept.bulk ? 'primary' : 'danger'}
              disabled={ids.length === 0 || busy}
              onClick={() => workflow.actOnAll(bulk, ids, { listed: rows, onSkipped: keepTicked })}
            >
              {bulkLabel}
            </Button>
          ))}
      </SelectionBar>
      <PagedTable<BorrowingRequest>
        {...table}
        className="paged-table--full"
        columns={requestColumns(desk, records.openPerson, unsent)}
        keyOf={({ id }) => id}
        onOpen={(request) => records.openBorrowing(request, desk.mode)}
        selection={{
          selected,
          onChange: select,
          nameOf: ({ id }) => `request ${id}`,
          canSelect: (request) => !waits(request),
        }}
        actions={actionsOf}
      />
    </>
  );
}
