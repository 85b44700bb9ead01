/*
 * Shows four counts of the library and one paged table of textbook assignments and loans.
 * getOwnScope gathers three replies into a summary, the merged rows and a total; the panel then
 * pages through those rows on its own, eight at a time, with no further request. When the total
 * exceeds the rows at hand, a line below the table says so.
 */
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { useLoad } from '@/app/http/useLoad';
import { counted, grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { SectionLabel } from '@/directory/SectionLabel';
import { getLibrarySummary, LibraryStatusPill, listAssignments, listBorrowings } from '@/resources/api';
import { ProfilePanel } from '../ProfilePanel';
import type { OwnProfile } from '../records';
import { type CirculationRow, circulationRows } from './circulation';
import './ServicePanels.css';

/** As many as the server sends of one list. The offices, whose scope is the school, have tens of thousands. */
const most = 100;

/**
 * The three requests run side by side and share the signal. If one fails, the whole load fails and
 * the panel shows the error in place of partial figures.
 */
async function getOwnScope(signal: AbortSignal) {
  const [summary, assignments, loans] = await Promise.all([
    getLibrarySummary(signal),
    listAssignments({ per_page: most }, { signal }),
    listBorrowings({ per_page: most }, { signal }),
  ]);
  // Each list brings up to 100 items, so the merge can hold 200 and is cut again after sorting.
  // With 250 assignments and 40 loans, 140 rows are merged, 100 stay and the total is 290, so the
  // note appears. The newest 100 of both can't include more than 100 of either, which holds as
  // long as the server sends each list newest first.
  return {
    summary,
    rows: circulationRows(assignments.items, loans.items).slice(0, most),
    total: assignments.pagination.total + loans.pagination.total,
  };
}

const columns: RecordColumn<CirculationRow>[] = [
  {
    label: 'Book',
    // The copy number identifies the book, then the ISBN; an empty string falls through like null.
    cell: ({ book_title, book_number, isbn }) => (
      <>
        <strong>{book_title}</strong>
        <small>{book_number || isbn || 'No copy number'}</small>
      </>
    ),
  },
  { label: 'Record type', cell: ({ type }) => type },
  {
    label: 'Learner / section',
    // A record without a learner's name is labelled as an authorized account, and the section line
    // is left out when there is none.
    cell: ({ student_name, section_name }) => (
      <>
        {student_name || 'Authorized account'}
        {section_name && (
          <small>
            <SectionLabel name={section_name} />
          </small>
        )}
      </>
    ),
  },
  { label: 'Date', cell: ({ date }) => dateLabel(date) || '—', className: 'circulation-date' },
  { label: 'Status', cell: ({ status }) => <LibraryStatusPill value={status} /> },
];

type Props = { profile: Pick<OwnProfile, 'profile_type'> };

/** What the account may see of the library, and the books that are out within it. */
export function LibraryScopePanel({ profile: { profile_type } }: Props) {
  const { data, error, loading, reload } = useLoad(getOwnScope, [], {
    fallback: 'Your Library records could not be loaded.',
  });
  // Kept here and not in the table, so the page survives a change of the rows.
  const [page, setPage] = useState(1);
  // Students and parents are sent straight to their borrowing page, other accounts to the
  // library's front page.
  const isFamily = profile_type === 'student' || profile_type === 'parent';
  // The row key joins type and id, because an assignment and a loan may have the same id and would
  // otherwise collide.
  return (
    <ProfilePanel
      eyebrow="Library & accountability"
      title="My connected Library scope"
      text="Titles and circulation records are limited to the learner, family, class, or staff scope granted to this account."
      link={['Open Library', isFamily ? '/library/borrowing' : '/library']}
    >
      {error ? (
        <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />
      ) : data ? (
        <>
          <div className="service-figures">
            <MetricTile label="Titles" value={grouped(data.summary.titles)} />
            <MetricTile label="Available" value={grouped(data.summary.available)} />
            <MetricTile label="Assigned" value={grouped(data.summary.assigned)} />
            <MetricTile label="Borrowed" value={grouped(data.summary.borrowed)} />
          </div>
          <RecordTable
            columns={columns}
            rows={data.rows}
            keyOf={({ type, id }) => `${type} ${id}`}
            page={page}
            onPage={setPage}
            pageSize={8}
            empty={{
              title: 'No connected circulation records',
              message:
                'There are no textbook assignments or short-term loans in this account’s current school-year scope.',
            }}
          />
          {data.total > data.rows.length && (
            <p className="profile-panel__text">
              These are the newest of {counted(data.total, 'record')}. The Library has them all.
            </p>
          )}
        </>
      ) : (
        <StatePanel compact />
      )}
    </ProfilePanel>
  );
}
