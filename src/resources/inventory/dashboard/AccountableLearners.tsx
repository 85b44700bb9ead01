/*
 * Shows the learners who hold overdue or unreturned inventory as a paged table with tick boxes.
 * The ticked ids belong to the parent, which passes them in as strings and takes each change back
 * as a whole new set. Only the page number is kept here, shared by the table and by the bar that
 * ticks a page at once. Recommending goes through the parent as well, either for the ticked
 * learners or for the one in a row.
 */
import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { paginateRows } from '@/app/ui/paginateRows';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { SelectionBar } from '../../SelectionBar';
import { PersonLink } from '../PersonLink';
import type { AccountableStudent, InventoryPerson } from '../records';

type Props = {
  students: readonly AccountableStudent[];
  selected: ReadonlySet<string>;
  onSelect: (ids: Set<string>) => void;
  onPerson: (person: InventoryPerson) => void;
  /** For those that are selected. */
  onRecommend: () => void;
};

const pageSize = 20;

/** Learners who still hold what should be back. */
export function AccountableLearners({ students, selected, onSelect, onPerson, onRecommend }: Props) {
  const [page, setPage] = useState(1);
  // The table cuts its own page from all students, so the same page and page size must be used
  // here, or the bar would tick learners who aren't in view.
  const visible = paginateRows(students, page, pageSize).rows.map(({ student_id }) => student_id);
  // Ticks outside the shown page, which a change from the bar has to carry along. With 23 learners
  // and the first 20 ticked, page two shows 21 to 23: these 20 are kept, and ticking the page
  // makes 23.
  const onOtherPages = [...selected].filter((id) => !visible.includes(Number(id)));
  const columns: RecordColumn<AccountableStudent>[] = [
    {
      label: 'Learner',
      cell: ({ student_id, student_name, lrn, items_summary }) => (
        <>
          <PersonLink name={student_name} person={{ type: 'student', id: student_id }} onOpen={onPerson} />
          <small>
            {lrn || 'No LRN'} · {items_summary || 'Inventory items'}
          </small>
        </>
      ),
    },
    { label: 'Unreturned', cell: ({ outstanding_item_count }) => grouped(outstanding_item_count ?? 0) },
    { label: 'Days overdue', cell: ({ days_overdue }) => grouped(days_overdue ?? 0) },
  ];
  return (
    <Card
      eyebrow="Learner accountability"
      title="Overdue and unreturned inventory"
      aside={<Badge tone="warning">{`${grouped(students.length)} learners`}</Badge>}
    >
      {students.length > 0 && (
        <p>Includes borrowing requests. “Overdue transactions” counts direct transactions only.</p>
      )}
      {students.length > 0 && (
        <SelectionBar
          ids={visible}
          selected={selected}
          onChange={(ofPage) => onSelect(new Set([...onOtherPages, ...ofPage]))}
        >
          <Button disabled={selected.size === 0} onClick={onRecommend}>
            Recommend as one action
          </Button>
        </SelectionBar>
      )}
      <RecordTable<AccountableStudent>
        columns={columns}
        rows={students}
        keyOf={({ student_id }) => student_id}
        page={page}
        onPage={setPage}
        pageSize={pageSize}
        selection={{ selected, onChange: onSelect, nameOf: ({ student_name }) => student_name }}
        actions={({ student_id }) => (
          <Button
            size="sm"
            onClick={() => {
              // The row's learner replaces whatever was ticked before, and is set first so that
              // the form is about this learner alone.
              onSelect(new Set([String(student_id)]));
              onRecommend();
            }}
          >
            Recommend
          </Button>
        )}
        empty={{ title: 'No active learner accountability records require attention.' }}
      />
    </Card>
  );
}
