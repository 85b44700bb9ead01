/*
 * Opens the records behind one summary figure, under a chart of all the figures and a search box.
 * The released figure leaves its list to BooksOut, which is given the settled search text and a
 * callback for its count. The other figures list the workspace's books, filtered here from memory.
 * A record opened from either list is shown in a dialog of its own.
 */
import { useState } from 'react';
import { useSettled } from '@/app/http/useSettled';
import { finderOf } from '@/app/textSearch';
import { counted, grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { SearchBox } from '@/app/ui/SearchBox';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { titleCaseText } from '@/directory/recordRules';
import type { LibraryBook, LibraryWorkspace } from './api';
import { BooksOut } from './BooksOut';
import { LibraryRecordDialog, type ShownRecord } from './LibraryRecordDialog';
import { type SummaryKey, summaryCount } from './summaryCards';

/**
 * Both lists use this page size, so the dialog pages alike whichever figure was pressed.
 */
const pageSize = 8;

const titleColumns: RecordColumn<LibraryBook>[] = [
  {
    label: 'Record',
    // The second line takes the first that is filled: author, then ISBN, then the fixed words.
    cell: ({ title, author, isbn }) => (
      <>
        <strong>{title}</strong>
        <small>{author || isbn || 'Library title'}</small>
      </>
    ),
  },
  {
    label: 'Classification',
    // A grade goes before the location here, so a title with both shows only its grade.
    cell: ({ subject_area, category_name, grade_level, location }) => (
      <>
        {subject_area || category_name || 'General'}
        <small>{grade_level ? `Grade ${grade_level}` : location || 'All grades'}</small>
      </>
    ),
  },
  {
    label: 'Copies',
    cell: ({ available_copies, total_copies }) => (
      <>
        {available_copies} available
        <small>{total_copies} total</small>
      </>
    ),
  },
];

type Props = { workspace: LibraryWorkspace; summaryKey: SummaryKey; onClose: () => void };

/** The records behind one of the figures above the list. */
export function SummaryDialog({ workspace, summaryKey, onClose }: Props) {
  const { summary, books } = workspace;
  const [search, setSearch] = useState('');
  // The filter below uses the text as typed, since it only goes through books already loaded;
  // BooksOut gets this settled text instead.
  const settled = useSettled(search);
  const [page, setPage] = useState(1);
  // Stays undefined until BooksOut reports a count, and the footer then shows none rather than a
  // misleading 0.
  const [out, setOut] = useState<number>();
  const [opened, setOpened] = useState<ShownRecord | null>(null);

  const matches = finderOf(search);
  // Only the available figure narrows the books by copies: a title with 0 available is dropped
  // there and kept under the others. The heading's number comes from the summary, so it needn't
  // equal the number of titles found.
  const found = books.filter(
    ({ title, isbn, status, available_copies }) =>
      (summaryKey !== 'available' || available_copies > 0) && matches(title, isbn, status),
  );
  const count = summaryKey === 'released' ? out : found.length;
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Interactive Library summary"
      title={`${titleCaseText(summaryKey)} · ${grouped(summaryCount(summary, summaryKey))}`}
      onClose={onClose}
      // A search is nothing to lose.
      unsaved={false}
      footer={
        <>
          {count !== undefined && <span role="status">{counted(count, 'connected record')}</span>}
          <CloseButton>Close</CloseButton>
        </>
      }
    >
      <MiniBarChart
        title="Library circulation"
        data={Object.entries(summary ?? {}).map(([key, total]) => ({ label: titleCaseText(key), total }))}
        summed={false}
      />
      <SearchBox
        label="Search connected Library records"
        placeholder="Search title, learner, ISBN, section, or status"
        value={search}
        onChange={(text) => {
          setSearch(text);
          // A search can leave fewer pages than before: someone on page 3 who narrows the list to
          // 5 titles has just one page of 8 left.
          setPage(1);
        }}
      />
      {summaryKey === 'released' ? (
        <BooksOut search={settled} pageSize={pageSize} onCount={setOut} onOpen={setOpened} />
      ) : (
        <RecordTable<LibraryBook>
          columns={titleColumns}
          rows={found}
          keyOf={({ id }) => id}
          page={page}
          onPage={setPage}
          pageSize={pageSize}
          onOpen={(record) => setOpened({ kind: 'title', record })}
          empty={{ title: 'No connected Library records match this summary view.' }}
        />
      )}
      {opened && <LibraryRecordDialog {...opened} onClose={() => setOpened(null)} />}
    </ModalDialog>
  );
}
