/*
 * Shows a filtered, paged list of borrowing requests and lets staff approve, decline, print or
 * open them. Filters and page number live here and shape the query; the ids of the loaded rows
 * bound what can be selected. Reviews from the selection bar and from a row's menu both run
 * through useReviews, which reloads the list and hands approved requests to the release workflow.
 * The dialogs and messages of these hooks are rendered at the end of the page.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import { WorkPage } from '@/app/ui/WorkPage';
import { getInventoryOptions } from '../../inventory/api';
import { useRecordDialogs } from '../../inventory/records/useRecordDialogs';
import { PagedTable } from '../../PagedTable';
import { PrintButtons } from '../../PrintButtons';
import { SelectionBar } from '../../SelectionBar';
import { loadBorrowingSlips } from '../../slips/borrowingSlips';
import { useActions } from '../../useActions';
import { useLinkedTransaction } from '../../useLinkedTransaction';
import { usePagedList } from '../../usePagedList';
import { useSelection } from '../../useSelection';
import { type BorrowingRequest, getBorrowing, listRequests } from '../api';
import { AllSlipsButton } from '../workflow/AllSlipsButton';
import { useWorkflow } from '../workflow/useWorkflow';
import { firstFilters, RequestFilters } from './RequestFilters';
import { requestColumns } from './requestColumns';
import { useReviews } from './useReviews';

/**
 * Used for both the query and the table, which have to agree on how many rows make a page.
 */
const pageSize = 40;

/** Where requests are approved or declined, and released at once if the borrower is there. */
export function BorrowingRequestsPage() {
  // The school is passed on to the printed slips.
  const { school } = useWorkspace().nimbraContext;
  const [filters, setFilters] = useState(firstFilters);
  const [page, setPage] = useState(1);
  // The query gets the settled, trimmed search text, while the search box keeps filters.q as
  // typed: " 12 " stays in the box and "12" is sent. The status is split off because the PDF of
  // all slips uses the other filters without it.
  const { approval_status, ...scope } = { ...filters, q: useSettled(filters.q).trim() };
  const list = usePagedList(
    (part, signal) => listRequests({ ...scope, approval_status, ...part }, signal),
    { page, per_page: pageSize },
    [...Object.values(scope), approval_status],
    { fallback: 'Borrowing requests could not be loaded.' },
  );
  // Loaded once, with no dependencies. Until it arrives the class filters get an empty list.
  const options = useLoad((signal) => getInventoryOptions({}, signal), []);
  // After a failed load the table shows an error, so no row counts as shown, even if older data is
  // still held. Otherwise rows nobody can see could stay selected.
  const shown = list.error ? [] : (list.data?.items.map(({ id }) => id) ?? []);
  const { selected, select } = useSelection(list, shown);
  // Selection keys are turned back into the numbers that the review and slip calls take.
  const ids = [...selected].map(Number);

  // These hooks build on each other: the workflow needs the actions, and the reviews need both. A
  // finished release also makes the list catch up.
  const actions = useActions(list.catchUp);
  const records = useRecordDialogs();
  const workflow = useWorkflow({ actions, onSent: () => void list.catchUp() });
  const review = useReviews({ actions, workflow, reload: list.catchUp });
  // The linked request is fetched by its id, so it can be opened even when the filters or the page
  // leave it out of the list.
  useLinkedTransaction(
    (id, signal) => getBorrowing('requests', id, signal),
    (request) => records.openBorrowing(request, 'requests'),
  );

  // Taken from the chosen filter, not from a row: outside the pending view the bar has no review
  // buttons and the rows read "Reviewed".
  const isOpen = approval_status === 'pending';
  // Serves the whole selection and a single row alike; a row passes a list of one id. Both buttons
  // are off when the list is empty or another action is running.
  const reviewButtons = (of: number[], size: 'sm' | 'md', approve: string) => (
    <>
      <Button
        size={size}
        variant="primary"
        disabled={of.length === 0 || actions.busy}
        onClick={() => review(of, 'approve')}
      >
        {approve}
      </Button>
      <Button
        size={size}
        variant="danger"
        disabled={of.length === 0 || actions.busy}
        onClick={() => review(of, 'reject')}
      >
        Not approve
      </Button>
    </>
  );

  return (
    <WorkPage
      eyebrow="Borrowing workflow"
      title="Borrowing requests & approval"
      about="Review pending requests first. Approved records automatically move to the Release queue for the assigned custodian."
      actions={
        <>
          <AllSlipsButton
            actions={actions}
            disabled={list.loading}
            sources={[(part) => listRequests({ ...scope, ...part })]}
            filename="nimbra-borrowing-requests-all-dates.pdf"
            noun="borrowing transaction slip(s)"
            fallback="The complete borrowing transaction PDF could not be prepared."
          />
          <Button icon={RefreshCw} disabled={list.loading || actions.busy} onClick={() => void list.reload()}>
            Refresh
          </Button>
        </>
      }
      choices={
        <RequestFilters
          filters={filters}
          classes={options.data?.sections ?? []}
          onChange={(change) => {
            // RequestFilters reports only the fields that changed, so they are merged into the
            // rest.
            setFilters({ ...filters, ...change });
            // A narrower list may lack the current page: 90 requests fill three pages of 40, but
            // 30 fill only one.
            setPage(1);
          }}
        />
      }
    >
      <SelectionBar ids={shown} selected={selected} onChange={select}>
        <PrintButtons
          slips={() => loadBorrowingSlips(ids, school)}
          print="Print selected"
          pdf="Download one PDF"
          fallback="The selected slips could not be prepared."
          disabled={ids.length === 0 || actions.busy}
        />
        {isOpen && reviewButtons(ids, 'md', 'Approve selected')}
      </SelectionBar>
      <PagedTable<BorrowingRequest>
        className="paged-table--full"
        list={list}
        loading="Loading borrowing requests"
        pageSize={pageSize}
        onPage={setPage}
        columns={requestColumns(records.openPerson)}
        keyOf={({ id }) => id}
        onOpen={(request) => records.openBorrowing(request, 'requests')}
        selection={{ selected, onChange: select, nameOf: ({ id }) => `borrowing request ${id}` }}
        actions={({ id }) =>
          isOpen ? (
            <RowActionsMenu name={`request ${id}`} compact={false}>
              {reviewButtons([id], 'sm', 'Approve')}
            </RowActionsMenu>
          ) : (
            'Reviewed'
          )
        }
        empty={{
          title: 'No requests in this view',
          message: 'Change the approval filter or wait for a borrower to submit a request.',
        }}
      />
      {records.dialogs}
      {workflow.dialogs}
      {actions.message}
    </WorkPage>
  );
}
