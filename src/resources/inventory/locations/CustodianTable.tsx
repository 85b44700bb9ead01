/*
 * Lists custodian assignments in a paged table, with a count above it. Opening a person, opening a
 * record and ending an assignment are passed up to the caller, and only the page number is kept
 * here. The caller also decides by passing or omitting onEnd whether the End buttons exist.
 */
import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { formatMediumDate } from '../formats';
import { PersonLink } from '../PersonLink';
import type { CustodianAssignment, InventoryPerson } from '../records';

type Props = {
  /**
   * Expected to hold active assignments only: the badge calls the full length "active" and nothing
   * here looks at is_active.
   */
  assignments: readonly CustodianAssignment[];
  /**
   * One flag serves the whole table, so while one assignment is being ended the End buttons of all
   * rows are disabled.
   */
  busy: boolean;
  onPerson: (person: InventoryPerson) => void;
  onOpen: (assignment: CustodianAssignment) => void;
  /** Missing for those who may not end one. */
  onEnd?: (assignment: CustodianAssignment) => void;
};

/** Who keeps what, all over the school. */
export function CustodianTable({ assignments, busy, onPerson, onOpen, onEnd }: Props) {
  const [page, setPage] = useState(1);
  // Built inside the component because the custodian cell closes over onPerson.
  const columns: RecordColumn<CustodianAssignment>[] = [
    {
      label: 'Custodian',
      cell: ({ user_id, user_name }) => (
        <PersonLink name={user_name} person={{ type: 'user', id: user_id }} onOpen={onPerson} />
      ),
    },
    { label: 'Role', cell: ({ user_role }) => user_role },
    { label: 'Assignment', cell: ({ assignment_type }) => assignment_type },
    {
      label: 'Assigned to',
      // A location wins over an item when both are set; with neither, the assignment is shown as
      // covering the general inventory.
      cell: ({ location_name, item_name }) => location_name || item_name || 'General inventory',
    },
    { label: 'Since', cell: ({ assigned_date }) => formatMediumDate(assigned_date) },
    { label: 'Remarks', cell: ({ remarks }) => remarks || '—' },
  ];
  return (
    <Card
      eyebrow="Active accountability"
      title="Custodian assignments"
      aside={<Badge tone="info">{`${grouped(assignments.length)} active`}</Badge>}
    >
      <RecordTable<CustodianAssignment>
        columns={columns}
        rows={assignments}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        onOpen={onOpen}
        actions={
          onEnd &&
          ((assignment) => (
            <Button size="sm" disabled={busy} onClick={() => onEnd(assignment)}>
              End
            </Button>
          ))
        }
        empty={{ title: 'No active custodian assignments were found.' }}
      />
    </Card>
  );
}
