/*
 * Opens the list of learners behind one figure, with its own filters that start from those of the
 * page. A change of filter or page alters what is asked, which loads the list again; the reply
 * feeds the section choices, the optional chart and the list. Where the metric itself decides
 * between measured and unmeasured, that choice is hidden and its status overrides the filter.
 * Viewing and editing are left to the caller's callbacks.
 */
import { useState } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { useLastReply } from '@/app/http/useLastReply';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { getHealthWorkspace } from '../api';
import type { MeasurementStart } from '../HealthMeasurementDialog';
import type { HealthFilters as Asked, HealthLearner } from '../records';
import { type FilterTexts, filtersBehind, type Metric, statusOf } from './filters';
import { HealthChart } from './HealthChart';
import { HealthFilters } from './HealthFilters';
import { LearnerList } from './LearnerList';
import { LearnerSearch } from './LearnerSearch';

const pageSize = 10;

/**
 * Replaces the page's wording in HealthFilters.
 */
const texts = {
  anyRecord: 'All records',
  remark: 'Morvad remark',
  anyRemark: 'All remarks',
  anyNotes: 'Any',
};

type Props = {
  metric: Metric;
  scope: RequestScope;
  /** Of the page, whose figure was pressed. */
  initialFilters: FilterTexts;
  onClose: () => void;
  onStudent: (learner: HealthLearner) => void;
  onEdit: (record: MeasurementStart) => void;
};

/** The learners behind a figure or chart of the page. */
export function HealthInsightDialog({ metric, scope, initialFilters, onClose, onStudent, onEdit }: Props) {
  // Runs only when the dialog mounts; later changes of metric or initialFilters do not reset what
  // was chosen since.
  const [filters, setFilters] = useState(() => filtersBehind(metric, initialFilters));
  const [page, setPage] = useState(1);
  // Undefined where the metric leaves the choice open; then the filter's own value is sent and its
  // field is shown.
  const status = statusOf(metric);
  // Only the search text waits until it settles; the other filters count at once. The field itself
  // still shows filters.q, so typing does not lag.
  const asked = {
    ...filters,
    bmi_status: status ?? filters.bmi_status,
    q: useSettled(filters.q),
  } as Asked;
  // The asked object is new in each render, so its values are listed instead. The spread fixes
  // their number and order, which keeps the list of dependencies at one length.
  const list = useLoad(
    (signal) => getHealthWorkspace({ ...asked, page, per_page: pageSize, options: 0 }, { scope, signal }),
    [scope.school_id, scope.school_year_id, page, ...Object.values(asked)],
    { fallback: 'The authorized learner list could not be loaded.' },
  );
  const data = useLastReply(list);
  // Before the first reply both stay undefined; HealthFilters then uses its defaults and the
  // status line says page 1 of 1.
  const { pagination, permissions } = data ?? {};

  // HealthFilters and the search send only what changed, so the rest is kept here.
  function change(next: Partial<FilterTexts>) {
    setFilters({ ...filters, ...next });
    // A narrower list may not have the current page: 12 learners fill two pages of ten, so page 4
    // would be empty.
    setPage(1);
  }
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Health insight · authorized learner list"
      title={metric.label || 'Health statistic'}
      onClose={onClose}
    >
      <HealthFilters
        filters={filters}
        setFilters={change}
        sections={data?.sections}
        permissions={permissions}
        texts={texts}
        fixedRecord={status !== undefined}
      >
        <LearnerSearch value={filters.q} onChange={(q) => change({ q })} />
      </HealthFilters>
      {metric.chart && data && (
        <HealthChart
          title={metric.label}
          entries={data.charts[metric.chart]}
          summed={metric.chart === 'bmi_distribution'}
        />
      )}
      {list.error ? (
        <Notice tone="danger">{list.error}</Notice>
      ) : (
        <>
          <p role="status">
            {pagination && <strong>{counted(pagination.total, 'matching learner')} · </strong>}
            {list.loading
              ? 'Updating the authorized list…'
              : `Page ${pagination?.page ?? 1} of ${pagination?.last_page ?? 1}`}
          </p>
          {data && (
            <LearnerList
              kind="insight"
              data={data}
              busy={list.loading}
              onPage={setPage}
              onView={onStudent}
              onEdit={onEdit}
            />
          )}
        </>
      )}
    </ModalDialog>
  );
}
