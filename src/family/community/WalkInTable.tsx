/*
 * Lists the people who were entered by hand as attending a meeting and lets those who take
 * attendance remove an entry. A removal is confirmed first, then sent through useOperation, which
 * supplies the busy mark and the outcome shown above the table. Only after it succeeds is the
 * parent told through onChanged, as the rows come from the sheet it passes in.
 */
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { removeWalkIn } from './api';
import type { PtaAttendanceSheet, PtaMeeting, WalkInAttendee } from './records';

type Props = { meeting: PtaMeeting; sheet: PtaAttendanceSheet; onChanged: () => void };

/**
 * Defined outside the component because no cell depends on its props. The last column is the same
 * for each row: being on this list already means the person was present.
 */
const columns: RecordColumn<WalkInAttendee>[] = [
  {
    label: 'Parent / guardian',
    cell: ({ attendee_name, notes }) => (
      <>
        <strong>{attendee_name}</strong>
        <small>{notes || 'Manual attendance entry'}</small>
      </>
    ),
  },
  {
    label: 'Learner / relationship',
    cell: ({ learner_name, relationship }) => (
      <>
        {learner_name || '—'}
        <small>{relationship || 'Relationship not specified'}</small>
      </>
    ),
  },
  { label: 'Section', cell: ({ section_name }) => section_name },
  { label: 'Recorded', cell: () => <Badge tone="success">Present</Badge> },
];

export function WalkInTable({ meeting, sheet, onChanged }: Props) {
  const { nimbraContext } = useWorkspace();
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // Comes after the hooks, because React needs them called in the same order on each render,
  // whether or not there are walk-ins.
  if (sheet.manual_attendees.length === 0) return null;

  async function remove(entry: WalkInAttendee) {
    const text = `Remove ${entry.attendee_name} from this attendance record?`;
    // Waits for the answer in confirmationModal, which therefore has to be rendered below.
    // Declining ends here, before anything is sent.
    if (!(await confirmAction({ text, confirmLabel: 'Remove', danger: true }))) return;
    const year = { school_year_id: nimbraContext.school_year?.id };
    // The id is passed as a string to name the running operation, and the row's button compares
    // busy with the same string. Both must be formed alike or the button would never show as busy.
    if (await run(String(entry.id), () => removeWalkIn(meeting.id, entry, year))) onChanged();
  }
  return (
    <>
      <h3>Walk-in attendees</h3>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <RecordTable<WalkInAttendee>
        label="Walk-in attendees"
        columns={columns}
        rows={sheet.manual_attendees}
        keyOf={({ id }) => id}
        actions={
          sheet.can_take_attendance
            ? (entry) => (
                <Button
                  size="sm"
                  variant="danger"
                  busy={busy === String(entry.id)}
                  onClick={() => void remove(entry)}
                >
                  Remove
                </Button>
              )
            : undefined
        }
      />
      {confirmationModal}
    </>
  );
}
