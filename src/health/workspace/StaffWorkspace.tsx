/*
 * Lays out the page of those who answer for other learners: filters, figures and search above
 * either the list to measure from or the statistics. The filters belong to the workspace object,
 * so a change made here goes through set, leads to a new request and comes back as new data.
 * Figures, charts and rows open their dialogs through open, and the caller renders them. When a
 * load has failed, figures and body give way to an error, while the filters stay usable.
 */
import { Plus, Printer, RefreshCw } from 'lucide-react';
import { Link } from 'react-router';
import type { Operation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import type { HealthWorkspaceData } from '../records';
import { HealthChart } from './HealthChart';
import { HealthFilters } from './HealthFilters';
import { HealthScreeningEvidence } from './HealthScreeningEvidence';
import { HealthSummaryCards } from './HealthSummaryCards';
import { LearnerList } from './LearnerList';
import { LearnerSearch } from './LearnerSearch';
import { ScopedAnalytics } from './ScopedAnalytics';
import type { useHealthDialogs } from './useHealthDialogs';
import type { HealthWorkspace } from './useHealthWorkspace';

type Props = {
  statistics: boolean;
  /**
   * The last reply, which may be older than the filters; isCurrent of the workspace tells whether
   * it is.
   */
  data: HealthWorkspaceData;
  workspace: HealthWorkspace;
  open: Pick<ReturnType<typeof useHealthDialogs>, 'measure' | 'view' | 'analyse'>;
  /**
   * busy is null while nothing is being printed, and an outcome is shown as a failure.
   */
  printing: Pick<Operation, 'busy' | 'outcome'>;
  onPrint: () => void;
};

/** The learners for whom the viewer answers: to measure, or as statistics. */
export function StaffWorkspace({ statistics, data, workspace, open, printing, onPrint }: Props) {
  // reload repeats the request as it is. refresh first drops the known list of everyone, so that
  // this list is asked for anew as well.
  const { filters, set, setPage, isCurrent, loading, error, reload, refresh } = workspace;
  const { permissions, charts } = data;
  // Narrows the page to a grade or section and opens its learners on top. The dialog is given the
  // same choice once more, because the filters it starts from may still be those before set: with
  // grade 8 chosen, a press on grade 7 could otherwise list grade 8. For a whole grade, section_id
  // is empty, which also clears a section chosen earlier.
  const showClass = (label: string, chosen: { grade: string; section_id: string }) => {
    set(chosen);
    open.analyse({ key: 'learners', label, filters: chosen });
  };
  // Either permission is enough, so someone who may measure only themselves gets the button too.
  // The statistics have no button for adding.
  const mayAdd = !statistics && (permissions.can_edit_scoped || permissions.can_self_measure);

  // Both views show these charts. The chart is named in what is opened because the Coverage figure
  // has the same key, coverage, and only the chart tells the two apart.
  const chartCards = (
    <div className="health-charts">
      <HealthChart
        title="Latest BMI screening distribution"
        tone="green"
        entries={charts.bmi_distribution}
        onOpen={() =>
          open.analyse({ key: 'bmi-distribution', label: 'BMI distribution', chart: 'bmi_distribution' })
        }
      />
      <HealthChart
        title="Measurement coverage"
        entries={charts.coverage}
        summed={false}
        onOpen={() => open.analyse({ key: 'coverage', label: 'Measurement coverage', chart: 'coverage' })}
      />
    </div>
  );
  // The error is tested before the view, so that old rows and figures don't stand under filters
  // whose load failed. Among the statistics, only the screening evidence needs
  // can_view_statistics; the charts and the analytics are shown without it.
  return (
    <WorkPage
      eyebrow="Role-scoped learner health"
      title={statistics ? 'Health Statistics & Reports' : 'Learner Health Records'}
      about="Measurements, term comparisons, services and reports stay inside the learner, advisory section, nursing or leadership scope assigned to this account."
      actions={
        <>
          <Button icon={Printer} busy={printing.busy !== null} onClick={onPrint}>
            Print / PDF
          </Button>
          {mayAdd && (
            <Button icon={Plus} variant="primary" onClick={() => open.measure(null)}>
              Add measurement
            </Button>
          )}
        </>
      }
      notices={
        <>
          {printing.outcome && <Notice tone="danger">{printing.outcome.text}</Notice>}
          {!statistics && permissions.teacher_view && (
            <Notice>
              <strong>Advisory health records</strong> Showing learners in your authorized section. Select a
              review card to see the matching learners.{' '}
              <Link to="/health/statistics">View section statistics</Link>
            </Notice>
          )}
        </>
      }
      choices={
        <HealthFilters
          filters={filters}
          setFilters={set}
          sections={data.sections}
          permissions={permissions}
        />
      }
      counts={!error && <HealthSummaryCards summary={data.summary} onOpen={open.analyse} />}
      tools={
        <>
          <LearnerSearch value={filters.q} onChange={(q) => set({ q })} />
          <IconButton icon={RefreshCw} label="Refresh" disabled={loading} onClick={refresh} />
        </>
      }
    >
      {error ? (
        <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />
      ) : statistics ? (
        <>
          {permissions.can_view_statistics && (
            <HealthScreeningEvidence
              evidence={data.evidence}
              onGrade={(grade) => showClass(`Grade ${grade}`, { grade: String(grade), section_id: '' })}
              onSection={({ id, grade_level, name }) =>
                showClass(`Grade ${grade_level} ${name}`, {
                  grade: String(grade_level),
                  section_id: String(id),
                })
              }
            />
          )}
          {chartCards}
          <ScopedAnalytics data={data} />
        </>
      ) : (
        <>
          <LearnerList
            data={data}
            load={workspace.loadAll}
            busy={!isCurrent}
            onPage={setPage}
            onView={open.view}
            onEdit={open.measure}
          />
          {chartCards}
        </>
      )}
    </WorkPage>
  );
}
