/*
 * Lists the learners of one section in a paged table, grouped by sex, with a button on each row
 * that opens that learner's record. The page object supplies the roster, the search text and the
 * page number, and takes back the clicks. Sorting and searching happen here on each render.
 */
import { Eye } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { findLearners, learnerSortName, sexGroupOf, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import { schoolFormDefinitions } from './formDefinitions';
import type { SchoolForms } from './useSchoolForms';

/** The learners of the chosen section, and the way to their records. */
export function LearnerRoster({ page }: { page: SchoolForms }) {
  const { roster, learners, search } = page;
  const { label } = schoolFormDefinitions[page.form];
  // The full-size panels are for a roster without data. Loading is tested before the error, so a
  // retry shows progress at once.
  if (!roster.data) {
    if (roster.loading) return <StatePanel />;
    return <StatePanel type="error" message={roster.error} onRetry={roster.reload} />;
  }
  // Sorting comes before the search, and the row number is a learner's place in this result. It
  // therefore runs on over the table's pages, and starts from 1 again for each search.
  const listed = findLearners(sortLearnersMaleFirst(learners), search);
  // Most advisers have no other class to choose.
  const elsewhere =
    page.sections.length > 1 ? ' “Search Nimbra” tells a learner’s class: choose that above.' : '';
  // Data that is already there stays visible when a reload fails; the error then stands above the
  // table instead of replacing it.
  return (
    <>
      {roster.error && <Notice tone="danger">{roster.error}</Notice>}
      <RecordTable
        busy={roster.loading}
        columns={[
          { label: '#', cell: (learner) => listed.indexOf(learner) + 1 },
          {
            label: 'Learner',
            // A missing profile_photo_ready counts as ready; just an explicit false says that
            // there is no photo to show.
            cell: (learner) => (
              <PersonIdentityCell
                learnerId={learner.id}
                ready={learner.profile_photo_ready !== false}
                name={learnerSortName(learner)}
              />
            ),
          },
          { label: 'LRN', cell: ({ lrn }) => lrn },
          { label: 'Sex', cell: ({ sex }) => sex },
        ]}
        rows={listed}
        keyOf={({ id }) => id}
        page={page.page}
        onPage={page.setPage}
        groupOf={sexGroupOf}
        actions={(learner) => (
          <Button
            size="sm"
            icon={Eye}
            title={`View ${label}`}
            aria-label={`View ${label} for ${learnerSortName(learner)}`}
            onClick={() => page.open(learner)}
          >
            View {label}
          </Button>
        )}
        empty={{
          title: 'No learner matches these filters.',
          // The search looks into one class, also under "All sections".
          message: search.trim() && `These are the learners of ${page.section?.name}.${elsewhere}`,
        }}
      />
    </>
  );
}
