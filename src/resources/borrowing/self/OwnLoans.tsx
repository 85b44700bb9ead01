/*
 * Lists a learner's borrowing requests page by page and opens the one that is clicked. The caller
 * loads the data and keeps the page number; this component chooses between error, loading, empty
 * and list. Each row is a button whose badge and return icon come from the rules in loanStatus.
 */
import { Undo2 } from 'lucide-react';
import type { Loaded } from '@/app/http/useLoad';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { useWholeList } from '@/app/ui/useWholeList';
import { formatInventoryDate } from '../../inventory/formats';
import { forPaper, type ListPage } from '../../listPage';
import { listOwnBorrowing } from '../api';
import type { BorrowingRequest } from '../records';
import { canRequestReturn, isOut, selfBorrowStatusLabel } from './loanStatus';
import './OwnLoans.css';

/**
 * The loading state comes in whole, so that a failed load can be retried from here.
 */
type Props = {
  loans: Loaded<ListPage<BorrowingRequest>>;
  page: number;
  onPage: (page: number) => void;
  onOpen: (loan: BorrowingRequest) => void;
};

/** All that a learner has asked for, newest first. */
export function OwnLoans({ loans: { data, error, reload }, page, onPage, onOpen }: Props) {
  // These stand in until the first page has arrived.
  const { total = 0, per_page = 1 } = data?.pagination ?? {};
  // The visible page goes in together with a loader for the list, and the rows that come back are
  // the ones drawn.
  const { rows, notice } = useWholeList({
    shown: { rows: data?.items ?? [], total, page, pageSize: per_page },
    load: forPaper(listOwnBorrowing),
  });
  // A failed load shows a dash even if older data is still held, so the learner isn't given a
  // number that may be wrong. One active loan reads "1 item".
  const out = data && !error ? counted(data.items.filter(isOut).length, 'item') : '– items';
  // The error is tested first, so it also wins over data from an earlier load. The pagination
  // depends on data alone and can therefore stay visible beneath an error.
  return (
    <Card eyebrow="Borrowed items" title="Requests and returns">
      <p>{out} currently borrowed. Click an active or overdue item to record its return.</p>
      {error ? (
        <StatePanel type="error" message={error} onRetry={reload} />
      ) : !data ? (
        <StatePanel title="Loading your borrowed items" />
      ) : data.items.length === 0 ? (
        <StatePanel
          type="empty"
          compact
          title="No borrowing records yet"
          message="Select Borrow an item to create your first personal request."
        />
      ) : (
        <ul className="own-loans">
          {rows.map((loan) => (
            <li key={loan.id}>
              <OwnLoan loan={loan} onOpen={() => onOpen(loan)} />
            </li>
          ))}
        </ul>
      )}
      {data && (
        <PaginationBar
          page={page}
          pages={data.pagination.last_page}
          total={total}
          pageSize={per_page}
          onChange={onPage}
        />
      )}
      {notice}
    </Card>
  );
}

/**
 * One row of the list, a button as a whole, so it also works from the keyboard.
 */
function OwnLoan({ loan, onOpen }: { loan: BorrowingRequest; onOpen: () => void }) {
  const { text, tone } = selfBorrowStatusLabel(loan);
  const { item_name, location_name, subject_name, supervising_teacher_name } = loan;
  // The label replaces the row's content as the button's accessible name, so item and status are
  // read out without the remaining details. The date shown is the start of use, or the borrow date
  // if there is none. The return icon appears only where canRequestReturn allows it, and is hidden
  // from screen readers.
  return (
    <button type="button" className="own-loan" aria-label={`${item_name}, ${text}`} onClick={onOpen}>
      <span>
        <strong>{item_name}</strong>
        <small>{[location_name, `Request #${loan.id}`].filter(Boolean).join(' · ')}</small>
      </span>
      <span>
        {subject_name || 'Scheduled class'} · {supervising_teacher_name || 'Assigned teacher'}
      </span>
      <span>
        {formatInventoryDate(loan.usage_start_at || loan.borrow_date)}
        <small>Due {formatInventoryDate(loan.return_due_date)}</small>
      </span>
      <Badge tone={tone}>
        {canRequestReturn(loan) && <Undo2 size={13} aria-hidden />} {text}
      </Badge>
    </button>
  );
}
