import { Eye } from 'lucide-react';
import { Fragment } from 'react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { usePagedRows } from '@/app/ui/usePagedRows';
import {
  findLearners,
  learnerSortName,
  sexGroupHeaderAt,
  sortLearnersMaleFirst,
} from '@/papers/learnerOrder';
import { schoolFormDefinitions } from './formDefinitions';
import type { SchoolForms } from './useSchoolForms';

const pageSize = 20;

/** The learners of the chosen section, and the way to their records. */
export function LearnerRoster({ page }: { page: SchoolForms }) {
  const { roster, learners, search } = page;
  const { label } = schoolFormDefinitions[page.form];
  // The groups' headings tell the sex; of cards more fit without it.
  const isCards = useMediaQuery('tablet');
  const columns = isCards ? 3 : 5;
  const listed = usePagedRows(findLearners(sortLearnersMaleFirst(learners), search), page.page, pageSize);
  if (!roster.data) {
    if (roster.loading) return <StatePanel />;
    return <StatePanel type="error" message={roster.error} onRetry={roster.reload} />;
  }
  return (
    <>
      {roster.error && <Notice tone="danger">{roster.error}</Notice>}

      <ResponsiveRecordTable aria-busy={roster.loading}>
        <thead>
          <tr>
            {!isCards && <th>#</th>}
            <th>Learner</th>
            <th>LRN</th>
            {!isCards && <th>Sex</th>}
            <th>Action</th>
          </tr>
        </thead>
        <tbody>
          {listed.total === 0 && (
            <tr>
              <td colSpan={columns}>No learner matches these filters.</td>
            </tr>
          )}
          {listed.rows.map((learner, index) => {
            const group = sexGroupHeaderAt(listed.rows, index);
            const name = learnerSortName(learner);
            return (
              <Fragment key={learner.id}>
                {group && (
                  <tr>
                    <th colSpan={columns} scope="rowgroup">
                      {group}
                    </th>
                  </tr>
                )}
                <tr>
                  {!isCards && <td>{listed.first + index}</td>}
                  <td>
                    <PersonIdentityCell
                      learnerId={learner.id}
                      ready={learner.profile_photo_ready !== false}
                      name={name}
                    />
                  </td>
                  <td>{learner.lrn}</td>
                  {!isCards && <td>{learner.sex}</td>}
                  <td>
                    <Button
                      size="sm"
                      icon={Eye}
                      title={`View ${label}`}
                      aria-label={`View ${label} for ${name}`}
                      onClick={() => page.open(learner)}
                    >
                      View {label}
                    </Button>
                  </td>
                </tr>
              </Fragment>
            );
          })}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar {...listed} pageSize={pageSize} onChange={page.setPage} />
    </>
  );
}
