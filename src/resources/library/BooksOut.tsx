/*
 * Lists the copies that learners have, as two tables that load and turn pages separately: textbook
 * assignments and short-term loans. Both follow the same search. Their totals are added up and
 * reported to the parent through onCount, and a failure or a joint total of zero replaces both
 * tables with one panel.
 */
import { useEffect, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { SectionLabel } from '@/directory/SectionLabel';
import {
  type LibraryAssignment,
  type LibraryBorrowing,
  type LibraryListReply,
  listAssignments,
  listBorrowings,
} from './api';
import type { ShownRecord } from './LibraryRecordDialog';
import { LibraryStatusPill } from './LibraryStatusPill';

type Out = LibraryAssignment | LibraryBorrowing;

const columns: RecordColumn<Out>[] = [
  { label: 'Record', cell: ({ book_title }) => <strong>{book_title}</strong> },
  {
    label: 'Learner / section',
    cell: ({ student_name, section_name }) => (
      <>
        {student_name}
        <small>
          <SectionLabel name={section_name} />
        </small>
      </>
    ),
  },
  { label: 'Status', cell: ({ status }) => <LibraryStatusPill value={status} /> },
];

type Props = {
  search: string;
  pageSize: number;
  onCount: (count: number | undefined) => void;
  onOpen: (record: ShownRecord) => void;
};

/** The copies that learners have: textbooks for the year, then short loans. */
export function BooksOut({ search, pageSize, onCount, onOpen }: Props) {
  // The page numbers are kept with the search that they belong to. Once the search differs, both
  // fall back to 1 in the same render, so page 3 of the old search is never asked of the new one.
  const [pages, setPages] = useState({ search, textbooks: 1, loans: 1 });
  const { textbooks, loans } = pages.search === search ? pages : { textbooks: 1, loans: 1 };
  const asked = { out: 1, q: search, per_page: pageSize } as const;
  const assigned = useLoad(
    (signal) => listAssignments({ ...asked, page: textbooks }, { signal }),
    [search, textbooks],
  );
  const borrowed = useLoad(
    (signal) => listBorrowings({ ...asked, page: loans }, { signal }),
    [search, loans],
  );

  const totals = [assigned, borrowed].map(({ data }) => data?.pagination.total);
  // Undefined as long as either total is unknown, so that half a sum is never reported: 12 and
  // undefined give undefined, 12 and 5 give 17.
  const count = totals.reduce<number | undefined>(
    (sum, total) => (sum === undefined || total === undefined ? undefined : sum + total),
    0,
  );
  // Runs again when onCount itself changes, so the parent does best to pass a stable function.
  useEffect(() => onCount(count), [count, onCount]);

  // Shows the first failure only, and its retry reloads just that list. If the other one failed
  // too, its panel follows.
  const failed = [assigned, borrowed].find(({ error }) => error);
  if (failed) return <StatePanel type="error" compact message={failed.error} onRetry={failed.reload} />;
  // While loading, count is undefined and not 0, so this panel waits until both lists are known to
  // be empty.
  if (count === 0) {
    return <StatePanel type="empty" compact title="No connected Library records match this summary view." />;
  }
  // Each page change writes the search and the other table's page along, because setPages replaces
  // the whole state.
  return (
    <>
      <Copies
        title="Textbook assignments"
        reply={assigned.data}
        onPage={(page) => setPages({ search, textbooks: page, loans })}
        onOpen={(record) => onOpen({ kind: 'assignment', record })}
      />
      <Copies
        title="Short-term loans"
        reply={borrowed.data}
        onPage={(page) => setPages({ search, textbooks, loans: page })}
        onOpen={(record) => onOpen({ kind: 'loan', record })}
      />
    </>
  );
}

type CopiesProps<Item> = {
  title: string;
  reply: LibraryListReply<Item> | null;
  onPage: (page: number) => void;
  onOpen: (record: Item) => void;
};

function Copies<Item extends Out>({ title, reply, onPage, onOpen }: CopiesProps<Item>) {
  if (!reply) return <StatePanel compact title={`Loading ${title.toLowerCase()}`} />;
  const { items, pagination } = reply;
  // A list without records vanishes together with its heading; the case where both are empty was
  // caught in BooksOut.
  if (pagination.total === 0) return null;
  return (
    <section>
      <h3>{title}</h3>
      <RecordTable<Item>
        columns={columns}
        rows={items}
        total={pagination.total}
        keyOf={({ id }) => id}
        page={pagination.current_page}
        onPage={onPage}
        pageSize={pagination.per_page}
        onOpen={onOpen}
        empty={{ title }}
      />
    </section>
  );
}
