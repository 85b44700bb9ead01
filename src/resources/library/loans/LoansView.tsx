/*
 * Lists the short-term loans and offers for each row the steps that its rights allow. A step goes
 * one of two ways: take sends it straight from the list, after a question where one is given,
 * while act opens a dialog that sends it on saving. Writes pass through withLocation, since the
 * server gets the location with them. After a step, catchUp brings both the library data and the
 * list up to date.
 */
import { BookPlus, Check, Eye, HandCoins, PackageCheck, RotateCcw, Undo2, X } from 'lucide-react';
import { useState } from 'react';
import { formerValues } from '@/app/http/formerValues';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { PagedTable } from '../../PagedTable';
import { withLocation } from '../../withLocation';
import type { RecordAction } from '../actionForm';
import { actOnBorrowing, type LibraryBorrowing, listBorrowings } from '../api';
import { LibraryActionDialog } from '../LibraryActionDialog';
import { LibraryFrame } from '../LibraryFrame';
import { LibraryRecordDialog } from '../LibraryRecordDialog';
import { ListFilterFields } from '../ListFilterFields';
import { type RowAction, RowActions } from '../RowActions';
import { useLibrary } from '../useLibrary';
import { pageSize, useLibraryList } from '../useLibraryList';
import { FinePaidDialog } from './FinePaidDialog';
import { LoanDialog } from './LoanDialog';
import { LoanNotices } from './LoanNotices';
import { loanColumns } from './loanColumns';

/** Books lent for some days. Learners ask for them and bring them back here, families look on. */
export function LoansView() {
  const { access } = useWorkspace();
  const library = useLibrary('borrowing');
  // The sections are undefined until the library data is there. The list needs them to leave out a
  // section from the address that the chosen year doesn't have.
  const list = useLibraryList(listBorrowings, library.data?.sections);
  // Each dialog has its own state, where null or false means closed. The record is kept as it was
  // when pressed, so a reload of the list doesn't change it in an open dialog.
  const [viewed, setViewed] = useState<LibraryBorrowing | null>(null);
  const [isLending, setIsLending] = useState(false);
  const [action, setAction] = useState<RecordAction | null>(null);
  const [fined, setFined] = useState<LibraryBorrowing | null>(null);
  // catchUp can be passed before the line that declares it, because function declarations are
  // hoisted.
  const step = useOperation(catchUp, { inTurn: true });
  const { confirmAction, confirmationModal } = useConfirmDialog();

  // The permissions that came with the list go first; those of the library data fill in until the
  // list has loaded.
  const permissions = list.data?.permissions ?? library.data?.permissions;
  // The right alone isn't enough: the user must be a student too, so a family with can_request
  // gets no button.
  const requests = access.isStudent && permissions?.can_request === true;
  // Whoever manages the library releases books, even if they could also request one. With neither
  // right this is false, and no button is drawn.
  const addLabel = permissions?.can_manage ? 'Release book' : requests && 'Request a book';

  function view(record: LibraryBorrowing) {
    // Removes the message of an earlier step, which the frame would otherwise go on showing.
    step.clear();
    setViewed(record);
  }
  function refresh() {
    // Runs for the refresh of the frame and after a new loan. Neither reload waits for the other.
    void library.reload();
    void list.reload();
  }
  /** After a step of one record. */
  function catchUp() {
    void library.catchUp();
    void list.catchUp();
  }
  async function take(name: 'receive' | 'reject' | 'cancel', { id }: LibraryBorrowing, question?: string) {
    step.clear();
    // A declined question ends the step before anything is sent. Confirming a receipt passes no
    // question and goes straight on.
    if (question && !(await confirmAction({ text: question, danger: true }))) return;
    // Only defined here and run by step.run, so the wait for the location is part of the running
    // step.
    const write = () => withLocation((location) => actOnBorrowing(id, { action: name, location }));
    // The same key, such as “cancel 4”, is compared with step.busy in actionsFor, so only that
    // button of that loan shows as busy. If the two texts differed, it would never do so.
    if (await step.run(`${name} ${id}`, write)) catchUp();
  }
  function act(kind: 'release' | 'request_return' | 'returned', record: LibraryBorrowing) {
    step.clear();
    // Nothing is sent yet: this opens LibraryActionDialog, whose save does the writing.
    setAction({ kind: 'loan', action: kind, record });
  }

  // A right that is missing leaves a false or undefined entry in the list. Families get no
  // receipt, return request or cancelling even if the row allows it, while the other steps follow
  // the rights of the row alone.
  const actionsFor = (row: LibraryBorrowing): RowAction[] => [
    { icon: Eye, label: 'View', name: 'View borrowing record', onPress: () => view(row) },
    row.can_receive &&
      !access.isFamily && {
        icon: PackageCheck,
        label: 'Confirm receipt',
        name: 'Confirm borrowing receipt',
        busy: step.busy === `receive ${row.id}`,
        onPress: () => take('receive', row),
      },
    row.can_review && {
      icon: Check,
      label: 'Approve',
      name: 'Approve borrowing',
      main: true,
      // Approving opens the release form first, as the due date and the condition are settled
      // there.
      onPress: () => act('release', row),
    },
    row.can_review && {
      icon: X,
      label: 'Reject',
      name: 'Reject borrowing',
      danger: true,
      busy: step.busy === `reject ${row.id}`,
      // A missing or blank name becomes “this learner”, so the question still reads as a sentence.
      onPress: () =>
        take(
          'reject',
          row,
          `Reject the request of ${row.student_name || 'this learner'} for “${row.book_title}”?`,
        ),
    },
    row.can_request_return &&
      !access.isFamily && {
        icon: Undo2,
        label: 'Request return',
        name: 'Request return',
        onPress: () => act('request_return', row),
      },
    row.can_cancel &&
      !access.isFamily && {
        icon: X,
        label: 'Cancel request',
        name: 'Cancel request',
        danger: true,
        busy: step.busy === `cancel ${row.id}`,
        onPress: () => take('cancel', row, `Cancel your request for “${row.book_title}”?`),
      },
    row.can_close && {
      icon: RotateCcw,
      label: 'Process return',
      name: 'Process return',
      onPress: () => act('returned', row),
    },
    row.can_settle && {
      icon: HandCoins,
      label: 'Fine paid',
      name: 'Record the fine as paid',
      onPress: () => {
        step.clear();
        setFined(row);
      },
    },
  ];

  // Students and families pass undefined as sections, while staff get an empty list until the data
  // has loaded. Without can_manage, the dialog for a new loan opens as a request.
  return (
    <LibraryFrame
      view="borrowing"
      library={library}
      onRefresh={refresh}
      problem={step.outcome?.text}
      notices={<LoanNotices isFamily={access.isFamily} />}
      actions={
        addLabel && (
          <Button
            icon={BookPlus}
            variant="primary"
            disabled={!library.data}
            onClick={() => {
              step.clear();
              setIsLending(true);
            }}
          >
            {addLabel}
          </Button>
        )
      }
      filters={
        <ListFilterFields
          filters={list.filters}
          onChange={list.setFilter}
          sections={access.isStudent || access.isFamily ? undefined : (library.data?.sections ?? [])}
          statuses={list.data?.statuses ?? []}
        />
      }
      search={list.filters.q}
      onSearch={(q) => list.setFilter({ q })}
      total={list.data?.pagination.total}
    >
      <PagedTable<LibraryBorrowing>
        className="library-list"
        list={list}
        loading="Loading Library records"
        columns={loanColumns}
        keyOf={({ id }) => id}
        onPage={list.setPage}
        pageSize={pageSize}
        onOpen={view}
        actions={(row) => <RowActions about={row.book_title} actions={actionsFor(row)} />}
        empty={{ title: 'No Library record matches this view.' }}
      />
      {viewed && <LibraryRecordDialog kind="loan" record={viewed} onClose={() => setViewed(null)} />}
      {isLending && library.data && (
        <LoanDialog
          workspace={library.data}
          isRequest={!permissions?.can_manage}
          onSaved={() => {
            // Closes the dialog first, then loads everything anew with refresh, where steps on an
            // existing loan use catchUp.
            setIsLending(false);
            refresh();
          }}
          onRefused={catchUp}
          onClose={() => setIsLending(false)}
        />
      )}
      {action && (
        <LibraryActionDialog
          about={action}
          save={(body, options) =>
            withLocation((location) => {
              // act puts only loans into this state, which is why the cast holds.
              const { id, status, fine_amount, fine_paid } = action.record as LibraryBorrowing;
              // These values come from the record that the dialog was opened with, not from the
              // list, which may have been reloaded since. The request thus tells what the user had
              // before them.
              const headers = formerValues({ status, fine_amount, fine_paid });
              // The later entries win: the location replaces one in the body, and these headers
              // replace those in options.
              return actOnBorrowing(id, { ...body, location }, { ...options, headers });
            })
          }
          onSaved={() => {
            setAction(null);
            catchUp();
          }}
          onRefused={catchUp}
          onClose={() => setAction(null)}
        />
      )}
      {fined && (
        <FinePaidDialog
          loan={fined}
          onSaved={() => {
            setFined(null);
            catchUp();
          }}
          onRefused={catchUp}
          onClose={() => setFined(null)}
        />
      )}
      {confirmationModal}
    </LibraryFrame>
  );
}
