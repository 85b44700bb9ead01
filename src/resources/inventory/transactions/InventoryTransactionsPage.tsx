/*
 * Shows transactions by borrower, by equipment or as single records, and lets the user add one,
 * record a return or mark a loss. `useTransactions` supplies the view, its list and the chart
 * figures, `useActions` runs a write and reports on it, and two more hooks own the dialogs. What
 * those hooks return as elements has to be rendered at the end of the page, or nothing they open
 * would be seen. Closing a transaction obtains the location, sends the write, lets the list catch
 * up and then reports success.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { describeRequestError } from '@/app/http/reply';
import { withheldText } from '@/app/secureAddress';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { WorkPage } from '@/app/ui/WorkPage';
import { borrowerOf } from '../../borrower';
import { getBorrowing } from '../../borrowing/api';
import { PagedTable } from '../../PagedTable';
import { useActions } from '../../useActions';
import { useLinkedTransaction } from '../../useLinkedTransaction';
import { withLocation } from '../../withLocation';
import { closeTransaction, type EquipmentUse, type InventoryTransaction } from '../api';
import { namedMonths } from '../formats';
import { ChartGrid, LiveStatsChart } from '../LiveStatsChart';
import { useRecordDialogs } from '../records/useRecordDialogs';
import { borrowerColumns, equipmentColumns, transactionColumns } from './columns';
import { NewTransactionDialog } from './NewTransactionDialog';
import { TransactionFilters } from './TransactionFilters';
import { pageSizes, useTransactions } from './useTransactions';

/** Who has what, handed out directly or by request. */
export function InventoryTransactionsPage() {
  const { access, nimbraContext } = useWorkspace();
  const transactions = useTransactions();
  // `list` is shared by the three views, and each table puts its own entry of `loads` into it.
  // `reload` answers the Refresh button and a saved transaction, while `catchUp` follows a closed
  // transaction or a refused save.
  const { view, list, loads, figures, reload, catchUp } = transactions;
  // The dialog is mounted only while this is true, so its options are asked for when it opens and
  // not along with the page.
  const [adding, setAdding] = useState(false);
  // `busy` disables Return and Lost in all rows, not just the one being acted on, so a second
  // close can't be started from a row while one runs.
  const { busy, perform, announce, message } = useActions(catchUp);
  const records = useRecordDialogs();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // The linked id is that of a borrowing request, not of an inventory transaction: it is fetched
  // and opened as one, in the dialog that `openUse` also uses. A failure becomes a message, and
  // the list stays as it is.
  useLinkedTransaction(
    (id, signal) => getBorrowing('requests', id, signal),
    (request) => records.openBorrowing(request, 'requests'),
    (failure) =>
      announce({
        type: 'error',
        title: 'Transaction unavailable',
        text: describeRequestError(failure, 'This protected borrowing transaction could not be opened.'),
      }),
  );

  // Serves both outcomes. Return calls it straight from the row, while a loss comes through
  // `markLost`, which asks first. The row offers the two only for a status of active or overdue.
  const close = ({ id }: InventoryTransaction, outcome: 'return' | 'lost') =>
    perform(
      { title: 'Transaction update failed', fallback: 'Transaction could not be updated.' },
      async () => {
        // The location is obtained first and sent with the write. If either step throws, the lines
        // below are skipped, so neither the refresh nor the success text follows.
        await withLocation((location) => closeTransaction(id, outcome, location));
        // Comes after the awaited write, so that what is fetched can already show the new status.
        catchUp();
        return {
          type: 'success',
          title: outcome === 'lost' ? 'Item marked lost' : 'Return recorded',
          text: `Transaction #${id} was updated.`,
        };
      },
    );

  // Puts the question between the button and `close`, as a loss can't be undone. It names the
  // item, the count and the borrower, so that a wrong row can be noticed in time.
  async function markLost(transaction: InventoryTransaction) {
    const { item_name, quantity, borrower_name } = transaction;
    // The count is added only above one: two globes read "Globe × 2", a single one reads "Globe",
    // and a row without a name reads "Item".
    const what = `${item_name || 'Item'}${quantity > 1 ? ` × ${quantity}` : ''}`;
    const isSure = await confirmAction({
      title: 'Mark as lost',
      text: `${what}${borrower_name ? `, borrowed by ${borrower_name},` : ''} leaves the school’s stock for good. This can’t be undone.`,
      confirmLabel: 'Mark as lost',
      danger: true,
    });
    // A cancelled question ends here with nothing sent.
    if (isSure) await close(transaction, 'lost');
  }

  // Equipment rows come from more than one source. A borrowing is opened as a request by its id
  // alone; others open as details of the row itself. There `id` follows the spread, so `record_id`
  // takes the place of any `id` the row brings.
  function openUse(use: EquipmentUse) {
    const { source, record_id: id, item_name } = use;
    if (source === 'borrowing') records.openBorrowing({ id }, 'requests');
    else records.openDetails({ ...use, id }, item_name || 'Transaction details');
  }

  // Shared by the three tables and spread first, so that a table's own props win. The row keys are
  // left to each table: borrowers get a prefix, because student 5 and user 5 are different people
  // and would otherwise share the key 5.
  const table = {
    loading: 'Loading transactions',
    pageSize: pageSizes[view],
    onPage: transactions.setPage,
    empty: { title: 'No transactions match these filters.' },
  };
  // Ends in the plain word "school", so the notice still reads as a sentence when the context has
  // no name: "within the school geofence".
  const school = nimbraContext.school?.name || nimbraContext.school?.school_name || 'school';
  return (
    <WorkPage
      eyebrow="Inventory Transactions"
      title="Transactions by borrower"
      about="Repeated learner and user records are grouped by default. Select a name to see every related transaction, release, return, due date, and status."
      description={access.canViewBorrowing && <Link to="/borrowing/requests">Requests & approval</Link>}
      actions={
        <>
          <Button icon={RefreshCw} disabled={list.loading} onClick={reload}>
            Refresh
          </Button>
          <Button variant="primary" icon={Plus} onClick={() => setAdding(true)}>
            New transaction
          </Button>
        </>
      }
      notices={
        <Notice title="School location required">
          {withheldText('your location') ?? 'Turn on precise location.'} Inventory transactions are accepted
          only while this device is within the {school} geofence.
        </Notice>
      }
      choices={<TransactionFilters {...transactions} />}
    >
      {view === 'borrowers' && (
        <PagedTable
          {...table}
          list={{ ...list, data: list.data?.borrowers ?? null, load: loads.borrowers }}
          columns={borrowerColumns}
          keyOf={({ borrower_student_id, borrower_user_id }) =>
            borrower_student_id ? `student ${borrower_student_id}` : `user ${borrower_user_id}`
          }
          onOpen={(group) => records.openPerson(borrowerOf(group))}
        />
      )}
      {view === 'equipment' && (
        <PagedTable
          {...table}
          className="paged-table--full"
          list={{ ...list, data: list.data?.equipment ?? null, load: loads.equipment }}
          columns={equipmentColumns(records)}
          keyOf={({ source, record_id, request_item_id }) => `${source} ${record_id} ${request_item_id}`}
          onOpen={openUse}
          actions={(use) => (
            <Button size="sm" onClick={() => openUse(use)}>
              View log
            </Button>
          )}
        />
      )}
      {view === 'records' && (
        <PagedTable
          {...table}
          list={{ ...list, data: list.data?.records ?? null, load: loads.records }}
          columns={transactionColumns(records)}
          keyOf={({ id }) => id}
          onOpen={(row) => records.openDetails(row, row.item_name || 'Transaction details')}
          actions={(row) =>
            row.status === 'active' || row.status === 'overdue' ? (
              <RowActionsMenu name={`transaction ${row.id}`} compact={false}>
                <Button size="sm" disabled={busy} onClick={() => close(row, 'return')}>
                  Return
                </Button>
                <Button size="sm" variant="danger" disabled={busy} onClick={() => markLost(row)}>
                  Lost
                </Button>
              </RowActionsMenu>
            ) : (
              '—'
            )
          }
        />
      )}
      <ChartGrid>
        <LiveStatsChart title="Transaction status" items={figures?.statuses} />
        <LiveStatsChart title="Transaction types" items={figures?.types} />
        <LiveStatsChart title="Monthly activity" items={namedMonths(figures?.monthly)} />
      </ChartGrid>
      {adding && (
        <NewTransactionDialog
          onRefused={catchUp}
          onClose={() => setAdding(false)}
          onSaved={() => {
            setAdding(false);
            reload();
            // The dialog saves on its own and not through `perform`, so the success message has to
            // be announced here.
            announce({
              type: 'success',
              title: 'Transaction recorded',
              text: 'The inventory transaction and audit history were updated.',
            });
          }}
        />
      )}
      {records.dialogs}
      {confirmationModal}
      {message}
    </WorkPage>
  );
}
