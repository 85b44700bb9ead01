/*
 * Lists the library's titles with a grade filter, search and paging, and lets those with the
 * permission add, edit and archive them. One load of the library supplies the books, permissions
 * and conditions; the filters come from useAddressFilters and are applied to the books in memory.
 * A single dialog state serves viewing, editing and adding. A save or a successful archiving ends
 * by asking the library for fresh data.
 */
import { Archive, Eye, Pencil, Plus } from 'lucide-react';
import { useState } from 'react';
import { offeredIn, useAddressFilters } from '@/app/http/useAddressFilters';
import { useOperation } from '@/app/http/useOperation';
import { finderOf, searchAfter } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { titleCaseText } from '@/directory/recordRules';
import { gradeChoices } from '@/directory/sectionChoices';
import { archiveBook, type LibraryBook } from '../api';
import { LibraryFrame } from '../LibraryFrame';
import { LibraryRecordDialog } from '../LibraryRecordDialog';
import { type RowAction, RowActions } from '../RowActions';
import { useLibrary } from '../useLibrary';
import { pageSize } from '../useLibraryList';
import { TitleDialog } from './TitleDialog';

const columns: RecordColumn<LibraryBook>[] = [
  {
    label: 'Title',
    cell: ({ title, author }) => (
      <>
        <strong>{title}</strong>
        <small>{author || 'Author not recorded'}</small>
      </>
    ),
  },
  {
    label: 'Identifiers',
    // The accession number goes before the call number; a title that has both shows only the
    // first.
    cell: ({ isbn, accession_number, call_number }) => (
      <>
        {isbn || 'No ISBN'}
        <small>{accession_number || call_number || 'No accession / call number'}</small>
      </>
    ),
  },
  {
    label: 'Copies',
    cell: ({ available_copies, assigned_copies, borrowed_copies, total_copies }) => (
      <>
        {available_copies} available
        <small>
          {assigned_copies} assigned · {borrowed_copies} borrowed · {total_copies} total
        </small>
      </>
    ),
  },
  {
    label: 'Classification',
    // The condition is shown only where no location is recorded.
    cell: ({ subject_area, category_name, location, condition_status }) => (
      <>
        {subject_area || category_name || 'General'}
        <small>{location || titleCaseText(condition_status)}</small>
      </>
    ),
  },
];

/**
 * The search looks through these fields. The list and endSave share them, so a saved title is
 * judged by the same texts as the rows.
 */
const textsOf = ({ title, author, isbn, accession_number, call_number, subject_area }: LibraryBook) => [
  title,
  author,
  isbn,
  accession_number,
  call_number,
  subject_area,
];

/**
 * Viewing and editing carry their book, adding has none; a null state means that no dialog is
 * open.
 */
type Dialog = { kind: 'view' | 'edit'; book: LibraryBook } | { kind: 'add' };

/** The titles of the library, and how many copies are on the shelves. */
export function CatalogView() {
  const library = useLibrary('catalog');
  const { filters, set, page, setPage } = useAddressFilters(
    { q: '', grade: '' },
    { grade: offeredIn(library.data?.books, ({ grade_level }) => grade_level) },
  );
  const { q: search, grade } = filters;
  const [dialog, setDialog] = useState<Dialog | null>(null);
  // Each archiving runs under a key with the book's id, so only the row concerned shows as busy.
  // The outcome's text becomes the problem notice of the frame.
  const archiving = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();

  const { data, error, loading, reload, catchUp } = library;
  // False until the data is there, so the buttons for adding, editing and archiving stay hidden
  // while permissions are unknown.
  const manages = data?.permissions.can_manage ?? false;
  const matches = finderOf(search);
  // An empty grade lets every book through. A chosen one is text, hence the conversion: a book of
  // grade 7 matches the filter “7”.
  const books = (data?.books ?? []).filter(
    (book) => (!grade || String(book.grade_level) === grade) && matches(...textsOf(book)),
  );

  // Runs after a title is added or edited. The search may have to change so that the saved book
  // can be found, which searchAfter works out from the old search and the books shown.
  function endSave(book: LibraryBook) {
    setDialog(null);
    const q = searchAfter(search, books, book, textsOf);
    if (q !== search) {
      // Puts the saved book in the place of its earlier self, so that the new search is matched
      // against its new fields before fresh data arrives. An added title has no earlier self, so
      // this leaves the list as it was and the reload below has to bring it.
      library.change((shown) => ({
        ...shown,
        books: shown.books.map((one) => (one.id === book.id ? book : one)),
      }));
      set({ q });
    }
    // The dialog variable still holds this render's value although setDialog(null) ran above, so
    // its kind can be read here. An added title asks for a reload, an edited one for a catch-up,
    // and neither is waited for.
    void (dialog?.kind === 'add' ? reload() : catchUp());
  }

  // Nothing is sent unless the reader confirms. The list catches up only when the run reports
  // success, so a failure leaves the rows as they are.
  async function archive({ id, title }: LibraryBook) {
    const text = `Archive “${title}”?`;
    if (!(await confirmAction({ text, confirmLabel: 'Archive', danger: true }))) return;
    if (await archiving.run(`archive ${id}`, () => archiveBook(id))) void catchUp();
  }
  // Every dialog is opened through here, so that the message of an earlier archiving doesn't stay
  // on the page behind it.
  function open(next: Dialog) {
    archiving.clear();
    setDialog(next);
  }

  // Entries that are false fall away in RowActions, so a reader who can't manage titles gets View
  // alone. A manager has three actions, which is over the limit of two and makes the menu compact.
  const actionsFor = (book: LibraryBook): RowAction[] => [
    {
      icon: Eye,
      label: 'View',
      name: 'View library record',
      onPress: () => open({ kind: 'view', book }),
    },
    manages && {
      icon: Pencil,
      label: 'Edit',
      name: 'Edit title',
      onPress: () => open({ kind: 'edit', book }),
    },
    manages && {
      icon: Archive,
      label: 'Archive',
      name: 'Archive title',
      danger: true,
      busy: archiving.busy === `archive ${book.id}`,
      onPress: () => archive(book),
    },
  ];

  // The table needs data and no error: an error takes its place even when books were loaded
  // before, and offers a retry. The total stays undefined until there is data, so that loading
  // isn't announced as 0 records.
  return (
    <LibraryFrame
      view="catalog"
      library={library}
      onRefresh={reload}
      problem={archiving.outcome?.text}
      actions={
        manages && (
          <Button icon={Plus} variant="primary" onClick={() => open({ kind: 'add' })}>
            Add title
          </Button>
        )
      }
      filters={
        <Toolbar summary={grade ? `Grade ${grade}` : 'All grades'}>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={gradeChoices((data?.books ?? []).map(({ grade_level }) => grade_level))}
            value={grade}
            onChange={(level) => set({ grade: level })}
          />
        </Toolbar>
      }
      search={search}
      onSearch={(text) => set({ q: text })}
      total={data ? books.length : undefined}
    >
      {data && !error ? (
        <RecordTable<LibraryBook>
          columns={columns}
          rows={books}
          reading={library}
          keyOf={({ id }) => id}
          page={page}
          onPage={setPage}
          pageSize={pageSize}
          className="library-list"
          onOpen={(book) => open({ kind: 'view', book })}
          actions={(book) => <RowActions about={book.title} actions={actionsFor(book)} />}
          empty={{ title: 'No Library record matches this view.' }}
        />
      ) : (
        <StatePanel
          compact
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading Library records'}
          message={error}
          onRetry={error ? reload : undefined}
          retrying={loading}
        />
      )}
      {dialog?.kind === 'view' && (
        <LibraryRecordDialog kind="title" record={dialog.book} onClose={() => setDialog(null)} />
      )}
      {data && (dialog?.kind === 'add' || dialog?.kind === 'edit') && (
        <TitleDialog
          book={dialog.kind === 'edit' ? dialog.book : null}
          conditions={data.conditions}
          onSaved={endSave}
          onClose={() => setDialog(null)}
        />
      )}
      {confirmationModal}
    </LibraryFrame>
  );
}
