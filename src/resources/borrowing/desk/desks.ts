/*
 * Describes the two desks as data, so that one page can serve both, and works out which server
 * list a status belongs to. Components read labels, counts, actions and rules from a Desk, with
 * few tests of its mode. The address gives a DeskView, shownStatus settles its status, and
 * requestList turns that into a list name and a query. The values in statuses and done must agree,
 * since the done list is found by comparing the two.
 */
import type { BorrowerGroup, InventoryAnalytics } from '../../inventory/api';
import type { BorrowingRequest, DeskFilters, DeskPage, deskLists, WorkflowKind } from '../api';
import type { BulkAction, WorkflowStage } from '../workflow/stages';

type Summary = InventoryAnalytics['borrowing']['summary'];

/** What can be done with a request of the desk, and with several. */
type DeskAction = { kind: WorkflowKind; label: string; bulk: BulkAction; bulkLabel: string };

/** What tells the two desks apart at which a custodian hands equipment out and takes it back. */
export type Desk = {
  /**
   * Also sent as the source when borrowers are listed, used to tell the kept loads of the desks
   * apart, and handed on as the mode in which a record opens.
   */
  mode: 'releases' | 'returns';
  eyebrow: string;
  title: string;
  about: string;
  offline: { title: string; text: string };
  /** The first is shown of single requests until another is chosen. */
  statuses: readonly { value: string; label: string }[];
  /** The status of what is done with. */
  done: string;
  allStatuses: string;
  /**
   * The open list serves any status other than done, the empty one included.
   */
  lists: Record<'open' | 'done', keyof typeof deskLists>;
  counts: readonly {
    label: string;
    stage: WorkflowStage;
    /**
     * The summary comes from the figures. The list's own summary comes with single requests and is
     * missing in the borrowers view, so a count must manage without it.
     */
    of: (summary: Summary, list?: DeskPage['summary']) => number;
  }[];
  /**
   * The type admits just those fields of a group that end in _count, so a mistyped name fails to
   * compile.
   */
  groupCounts: readonly { label: string; field: Extract<keyof BorrowerGroup, `${string}_count`> }[];
  accept: DeskAction;
  refuse: DeskAction;
  /**
   * Decides whether a single row offers the refuse button; the accept button doesn't depend on it.
   */
  canRefuse: (request: BorrowingRequest) => boolean;
  statusOf: (request: BorrowingRequest) => string | null | undefined;
  workflowChart: string;
  /** Also prints the slips of a day. */
  byDay?: boolean;
  allSlips: { filename: string; noun: string; fallback: string };
  texts: Record<'search' | 'status' | 'loading' | 'empty' | 'failed', string>;
};

export const releaseDesk: Desk = {
  mode: 'releases',
  eyebrow: 'Borrowing Releases',
  title: 'Release requests by borrower',
  about:
    'Approved requests, released inventory, stock movement, and borrower history remain connected to the shared Nimbra records.',
  offline: {
    title: 'Offline release workspace',
    text: 'Release actions are queued and synchronized after reconnecting.',
  },
  statuses: [
    { value: 'pending', label: 'Pending release' },
    { value: 'released', label: 'Released history' },
  ],
  done: 'released',
  allStatuses: 'All release activity',
  lists: { open: 'releases', done: 'releaseHistory' },
  counts: [
    { label: 'Approved workflow', stage: 'approved', of: ({ approved }) => approved },
    { label: 'Released', stage: 'released', of: ({ released }) => released },
    { label: 'Active borrows', stage: 'active', of: ({ active }) => active },
    { label: 'Returned', stage: 'returned', of: ({ returned }) => returned },
  ],
  groupCounts: [
    { label: 'Pending', field: 'pending_count' },
    { label: 'Released', field: 'released_count' },
    { label: 'Active', field: 'active_count' },
    { label: 'Returned', field: 'returned_count' },
  ],
  accept: { kind: 'release', label: 'Release', bulk: 'release', bulkLabel: 'Release selected' },
  refuse: { kind: 'discard', label: 'Discard', bulk: 'discard_release', bulkLabel: 'Discard selected' },
  canRefuse: () => true,
  // Without a release_status the approval shows instead: null with approved gives approved. Once
  // release_status is released, that wins.
  statusOf: ({ release_status, approval_status }) => release_status || approval_status,
  workflowChart: 'Borrowing workflow',
  allSlips: {
    filename: 'nimbra-borrowing-releases-all-dates.pdf',
    noun: 'release slip(s)',
    fallback: 'The complete borrowing release PDF could not be prepared.',
  },
  texts: {
    search: 'Search releases',
    status: 'Release status',
    loading: 'Loading releases',
    empty: 'No release activity matches these filters.',
    failed: 'Borrowing releases could not be loaded.',
  },
};

export const returnDesk: Desk = {
  mode: 'returns',
  eyebrow: 'Borrowing Returns',
  title: 'Return center by borrower',
  about:
    'Active, overdue, pending-review, and completed returns remain grouped by learner while retaining individual request processing.',
  offline: {
    title: 'Offline return workspace',
    text: 'Return actions remain queued until the shared database is reachable.',
  },
  statuses: [
    { value: 'active', label: 'Active' },
    { value: 'pending', label: 'Pending review' },
    { value: 'overdue', label: 'Overdue' },
    { value: 'returned', label: 'Returned history' },
  ],
  done: 'returned',
  allStatuses: 'All return activity',
  lists: { open: 'returns', done: 'returnHistory' },
  counts: [
    { label: 'Active', stage: 'active', of: ({ active }, list) => list?.active ?? active },
    {
      label: 'Pending review',
      stage: 'pending',
      // The two sources name this differently, pending_return in the figures and pending in the
      // list. With 5 in the figures and 0 in the list the result is 0, because ?? gives way to
      // null and undefined but not to zero.
      of: ({ pending_return }, list) => list?.pending ?? pending_return,
    },
    { label: 'Overdue', stage: 'overdue', of: ({ overdue }, list) => list?.overdue ?? overdue },
    { label: 'Returned', stage: 'returned', of: ({ returned }) => returned },
  ],
  groupCounts: [
    { label: 'Active', field: 'active_count' },
    { label: 'Overdue', field: 'overdue_count' },
    { label: 'Returned', field: 'returned_count' },
    { label: 'Released', field: 'released_count' },
  ],
  accept: { kind: 'return', label: 'Approve', bulk: 'approve_return', bulkLabel: 'Approve selected' },
  refuse: { kind: 'reject', label: 'Discard', bulk: 'discard_return', bulkLabel: 'Discard selected' },
  // What is refused here is the borrower's request to return; a loan without a pending one can
  // still be taken back through accept.
  canRefuse: ({ return_request_status }) => return_request_status === 'pending',
  // A pending request hides the loan's own status, so an overdue loan whose return awaits approval
  // reads Ready to approve.
  statusOf: ({ return_request_status, return_status }) =>
    return_request_status === 'pending' ? 'Ready to approve' : return_status,
  workflowChart: 'Return workflow',
  byDay: true,
  allSlips: {
    filename: 'nimbra-borrowing-returns-all-dates.pdf',
    noun: 'return transaction slip(s)',
    fallback: 'The complete borrowing return PDF could not be prepared.',
  },
  texts: {
    search: 'Search returns',
    status: 'Return status',
    loading: 'Loading returns',
    empty: 'No return activity matches these filters.',
    failed: 'Borrowing returns could not be loaded.',
  },
};

/** What the address says of the desk's list. */
export type DeskView = {
  q: string;
  view: string;
  /**
   * Empty means all statuses in the borrowers view, whereas in the records view shownStatus puts
   * the desk's first status in its place: pending for releases, active for returns.
   */
  status: string;
  location_id: string;
  from: string;
  to: string;
};

/** Single requests are always of one status. */
export const shownStatus = ({ statuses }: Desk, { view, status }: DeskView): string =>
  status || (view === 'records' ? (statuses[0]?.value ?? '') : '');

/** Which list has the requests of a status, and what is asked of it. */
export function requestList({ lists, done, mode }: Desk, status: string) {
  // The release desk sends no status, since the choice of list already expresses it: released
  // gives releaseHistory with nothing more asked. The return desk sends it as well, so overdue
  // gives the list returns with status overdue.
  const asked = mode === 'returns' ? { status: status as DeskFilters['status'] } : {};
  return { list: status === done ? lists.done : lists.open, asked };
}
