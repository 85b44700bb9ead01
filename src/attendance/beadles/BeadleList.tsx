/*
 * Shows the beadle assignments it is given as a table, or a panel that asks for a nomination when
 * there are none. It keeps no state and removes nothing itself: a press on the row's button hands
 * that whole assignment to the caller, whose new `items` then change the table.
 */
import { Trash2 } from 'lucide-react';
import { directoryPersonName } from '@/app/personNames';
import { IconButton } from '@/app/ui/IconButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { BeadleAssignment } from './api';

type Props = { items: BeadleAssignment[]; onRemove?: (beadle: BeadleAssignment) => void };

const columns: RecordColumn<BeadleAssignment>[] = [
  {
    label: 'Learner',
    cell: (beadle) => (
      <PersonIdentityCell
        learnerId={beadle.student_id}
        ready={beadle.profile_photo_ready}
        name={directoryPersonName(beadle)}
        meta={`LRN ${beadle.lrn ?? '—'}`}
      />
    ),
  },
  {
    label: 'Class',
    // Without a section name the cell gets that empty value instead of a text, so no "Grade 7 ·
    // null" can appear. The grade has no such check of its own.
    cell: ({ grade_level, section_name }) => section_name && `Grade ${grade_level} · ${section_name}`,
  },
  { label: 'Scope', cell: ({ scope_type }) => (scope_type === 'section' ? 'Whole section' : 'Subsection') },
  { label: 'Nominated by', cell: ({ nominated_by }) => nominated_by || 'Nimbra user' },
];

export function BeadleList({ items, onRemove }: Props) {
  if (items.length === 0) {
    return (
      <StatePanel
        type="empty"
        compact
        title="No active beadle assignments"
        message="Select an enrolled learner and nominate them to support attendance for this section."
      />
    );
  }
  // Built inside the component because its button needs `onRemove`; the other columns depend on
  // the row alone and are shared by all renders.
  const remove: RecordColumn<BeadleAssignment> = {
    label: 'Action',
    screenOnly: true,
    cell: (beadle) => (
      <IconButton
        icon={Trash2}
        title="Remove beadle"
        label={`Remove beadle ${directoryPersonName(beadle)}`}
        onClick={() => onRemove?.(beadle)}
      />
    ),
  };
  // Without `onRemove` the list is read-only: the whole action column is left out, not just its
  // buttons.
  return (
    <RecordTable columns={onRemove ? [...columns, remove] : columns} rows={items} keyOf={({ id }) => id} />
  );
}
