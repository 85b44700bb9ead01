/*
 * Lists textbook assignments with their filters, printing and the steps each row permits. Two
 * loads feed it: the library workspace brings sections and permissions, the paged list brings the
 * rows. Approval and receipt are written directly through `step`, while a return goes through a
 * dialog; both end in `catchUp`, whereas a new assignment reloads everything through `refresh`.
 * Local state decides which dialog is open, and a linked transaction ends up in the same `viewed`
 * state as a row that is opened by hand.
 */
import { BookPlus, Check, Eye, PackageCheck, RotateCcw, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { useRest } from '@/app/ui/useRest';
import { PagedTable } from '../../PagedTable';
import { PrintButtons } from '../../PrintButtons';
import { SelectionBar } from '../../SelectionBar';
import { buildTextbookSlip } from '../../slips/textbookSlip';
import { useLinkedTransaction } from '../../useLinkedTransaction';
import type { RecordAction } from '../actionForm';
import {
  actOnAssignment,
  approveAssignment,
  type LibraryAssignment,
  listAssignments,
  receiveAssignment,
} from '../api';
import { LibraryActionDialog } from '../LibraryActionDialog';
import { LibraryFrame } from '../LibraryFrame';
import { LibraryRecordDialog } from '../LibraryRecordDialog';
import { ListFilterFields } from '../ListFilterFields';
import { type RowAction, RowActions } from '../RowActions';
import { useLibrary } from '../useLibrary';
import { pageSize, useLibraryList } from '../useLibraryList';
import { AssignTextbookDialog } from './AssignTextbookDialog';
import { assignmentColumns } from './assignmentColumns';

/**
 * Finds a linked assignment through the ordinary list call, narrowed to one id. The reply is still
 * searched for that id, by number, so an item with the id '42' matches 42. If it isn't there, the
 * ShownError carries a text meant for the user.
 */
async function findAssignment(id: number, signal: AbortSignal): Promise<LibraryAssignment> {
  const { items } = await listAssignments({ ids: String(id) }, { signal });
  const found = items.find((item) => Number(item.id) === id);
  if (!found)
    throw new ShownError(`Assignment #${id} is not among those that you may see in this school year.`);
  return found;
}

/** The textbooks that learners answer for, from their release to their return. */
export function AssignmentsView() {
  const library = useLibrary('assignments');
  // The sections are undefined until the workspace has loaded, and the list hook accepts that, so
  // the two loads needn't wait for each other.
  const list = useLibraryList(listAssignments, library.data?.sections);
  const { school } = useWorkspace().nimbraContext;
  // It stays while one turns the pages: the slips of a whole class are printed at once.
  const [selected, setSelected] = useState(new Set<string>());
  const [viewed, setViewed] = useState<LibraryAssignment | null>(null);
  const [isAssigning, setIsAssigning] = useState(false);
  // Holds the kind of step together with its record, so the action dialog is open exactly while
  // this is set.
  const [action, setAction] = useState<RecordAction | null>(null);
  const [linkProblem, setLinkProblem] = useState('');
  // `catchUp` can be passed here although it stands further down, because function declarations
  // are hoisted. Turned into a `const` arrow function it would throw at this line.
  const step = useOperation(catchUp, { inTurn: true });
  // A failed link is kept apart from the outcome of a step. The frame shows the step's text first
  // and `linkProblem` only when there is none.
  useLinkedTransaction(findAssignment, setViewed, (failure) => setLinkProblem(describeRequestError(failure)));

  // "Confirm receipt" comes where "Approve" was.
  useRest(list.data);

  // The list's permissions take precedence; those of the workspace serve until the list has
  // arrived.
  const permissions = list.data?.permissions ?? library.data?.permissions;

  // Both sources of the frame's message are emptied first, so an earlier failure doesn't stay
  // beside a record it has nothing to do with.
  function view(record: LibraryAssignment) {
    step.clear();
    setLinkProblem('');
    setViewed(record);
  }
  function refresh() {
    setLinkProblem('');
    void library.reload();
    void list.reload();
  }
  /** After a step of one record. */
  function catchUp() {
    setLinkProblem('');
    void library.catchUp();
    void list.catchUp();
  }
  // `name` identifies the running step by its kind and row: 'approve 42' makes the Approve button
  // of row 42 busy and leaves the other rows alone. The catch-up here follows only a truthy result
  // of `run`.
  async function take(name: string, write: () => Promise<unknown>) {
    if (await step.run(name, write)) catchUp();
  }
  // Only opens the dialog; the write itself happens in its `save`, which gets the record from
  // `action`.
  function act(kind: 'request_return' | 'returned', record: LibraryAssignment) {
    step.clear();
    setAction({ kind: 'assignment', action: kind, record });
  }

  // Asks for the records by id instead of using the rows on screen, since the selection may reach
  // over several pages. A selection of '3' and '14' is sent as '3,14'. The slips come in the order
  // of the reply, because Promise.all keeps the order of `items`, not that of the ticks.
  async function selectedSlips() {
    const { items } = await listAssignments({ ids: [...selected].join() });
    return Promise.all(items.map((assignment) => buildTextbookSlip(assignment, school)));
  }

  // The `can_…` flags of the row decide which steps are offered. A flag that is false leaves
  // `false` in the array in place of an action, so the entries can't be read as objects without a
  // check.
  const actionsFor = (row: LibraryAssignment): RowAction[] => [
    { icon: Eye, label: 'View', name: 'View assignment', onPress: () => view(row) },
    row.can_review && {
      icon: Check,
      label: 'Approve',
      name: 'Approve assignment',
      main: true,
      busy: step.busy === `approve ${row.id}`,
      // The name has to be the same text as the one compared in `busy`, or the button wouldn't
      // show that its approval is running.
      onPress: () => take(`approve ${row.id}`, () => decidedAtOnce(approveAssignment(row.id))),
    },
    row.can_receive && {
      icon: PackageCheck,
      label: 'Confirm receipt',
      name: 'Confirm textbook receipt',
      busy: step.busy === `receive ${row.id}`,
      onPress: () => take(`receive ${row.id}`, () => receiveAssignment(row.id)),
    },
    row.can_request_return && {
      icon: Undo2,
      label: 'Return',
      name: 'Request textbook return',
      onPress: () => act('request_return', row),
    },
    row.can_close && {
      icon: RotateCcw,
      label: 'Process',
      name: 'Process textbook return',
      onPress: () => act('returned', row),
    },
  ];

  return (
    <LibraryFrame
      view="assignments"
      library={library}
      onRefresh={refresh}
      problem={step.outcome?.text ?? linkProblem}
      actions={
        permissions?.can_assign && (
          <Button
            icon={BookPlus}
            variant="primary"
            disabled={!library.data}
            onClick={() => {
              // Clears the message of an earlier step, so that it isn't taken for the result of
              // the assignment about to be made.
              step.clear();
              setIsAssigning(true);
            }}
          >
            Assign textbook
          </Button>
        )
      }
      filters={
        <ListFilterFields
          filters={list.filters}
          onChange={list.setFilter}
          sections={library.data?.sections ?? []}
          statuses={list.data?.statuses ?? []}
        />
      }
      search={list.filters.q}
      onSearch={(q) => list.setFilter({ q })}
      total={list.data?.pagination.total}
    >
      <SelectionBar
        ids={list.data?.items.map(({ id }) => id) ?? []}
        selected={selected}
        onChange={setSelected}
      >
        <PrintButtons
          slips={selectedSlips}
          print="Print selected"
          pdf="Download one PDF"
          names={{
            print: 'Print selected assignments',
            pdf: 'Download selected assignments in one PDF',
          }}
          fallback="The assignment slip could not be prepared."
          disabled={selected.size === 0}
        />
      </SelectionBar>
      <PagedTable<LibraryAssignment>
        className="library-list library-list--ticked"
        list={list}
        loading="Loading Library records"
        columns={assignmentColumns}
        keyOf={({ id }) => id}
        onPage={list.setPage}
        pageSize={pageSize}
        onOpen={view}
        selection={{ selected, onChange: setSelected, nameOf: ({ id }) => `assignment ${id}` }}
        actions={(row) => <RowActions about={row.book_title} actions={actionsFor(row)} />}
        empty={{ title: 'No Library record matches this view.' }}
      />
      {viewed && <LibraryRecordDialog kind="assignment" record={viewed} onClose={() => setViewed(null)} />}
      {isAssigning && library.data && (
        <AssignTextbookDialog
          workspace={library.data}
          onSaved={() => {
            // Closing unmounts the dialog, so the next opening starts from a new record with the
            // current date. The reload then brings the changed copy counts along with the list.
            setIsAssigning(false);
            refresh();
          }}
          onRefused={catchUp}
          onClose={() => setIsAssigning(false)}
        />
      )}
      {action && (
        <LibraryActionDialog
          about={action}
          save={(body, options) => actOnAssignment(action.record, body, options)}
          onSaved={() => {
            // Taking `action` away closes the dialog. A refusal leaves it set, so the dialog stays
            // open while the data behind it catches up.
            setAction(null);
            catchUp();
          }}
          onRefused={catchUp}
          onClose={() => setAction(null)}
        />
      )}
    </LibraryFrame>
  );
}
