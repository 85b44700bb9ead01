/*
 * Shows one page of learners in a table, either as the main list or as the list behind a figure.
 * Rows, total and page number come from the reply, while turning pages, opening a learner and
 * measuring are left to the callbacks. A learner who has left stays in the list, but with a note
 * in place of the buttons.
 */
import { RecordTable } from '@/app/ui/table/RecordTable';
import type { LoadPart } from '@/app/ui/useWholeList';
import type { MeasurementStart } from '../HealthMeasurementDialog';
import type { HealthLearner, HealthWorkspaceData } from '../records';
import { LearnerActions } from './LearnerActions';
import { insightColumns, listColumns } from './learnerColumns';
import { takesMeasurements } from './measuring';
import { pageSize } from './useHealthWorkspace';
import './LearnerList.css';

/**
 * The list on the page takes the same pageSize that useHealthWorkspace sends as per_page, so that
 * table and server divide the learners alike.
 */
const kinds = {
  page: { label: 'Health record list', columns: listColumns, pageSize },
  insight: { label: 'Matching learners', columns: insightColumns, pageSize: 10 },
};

type Props = {
  /** On the page, or behind one of its figures. */
  kind?: keyof typeof kinds;
  data: HealthWorkspaceData;
  /** For paper. */
  load?: LoadPart<HealthLearner>;
  /**
   * The page sets this while the rows are still those of an earlier reply.
   */
  busy: boolean;
  onPage: (page: number) => void;
  onView: (learner: HealthLearner) => void;
  onEdit: (record: MeasurementStart) => void;
};

/** Learners with their latest measurements; a press on one opens the history. */
export function LearnerList({ kind = 'page', data, load, busy, onPage, onView, onEdit }: Props) {
  const { students, pagination, permissions, terms } = data;
  // One answer for all rows, taken from the first start to the last end of the terms, so a day
  // between two terms counts too. Outside them, LearnerActions offers no new measurement.
  const isPresentYear = takesMeasurements(terms);
  return (
    <RecordTable
      {...kinds[kind]}
      className="health-list"
      rows={students}
      total={pagination.total}
      load={load}
      page={pagination.page}
      keyOf={({ id }) => id}
      busy={busy}
      onPage={onPage}
      onOpen={onView}
      canOpen={({ has_left }) => !has_left}
      nameOpens
      actions={(learner) =>
        learner.has_left ? (
          <small>Not in the class now</small>
        ) : (
          <LearnerActions
            learner={learner}
            mayEdit={permissions.can_edit_scoped}
            takesMeasurements={isPresentYear}
            onView={() => onView(learner)}
            onEdit={onEdit}
          />
        )
      }
      empty={
        kind === 'page'
          ? { title: 'No learners match these health filters' }
          : {
              title: 'No learners match this insight',
              message: 'Adjust the term, grade, section, subsection, or search terms.',
            }
      }
    />
  );
}
