/*
 * Draws the page on which class and teacher programs are viewed, filtered and managed. The inner
 * view calls `useClassProgram` once and hands the resulting `page` to the filters, notices,
 * program area and dialogs, so that they share one state and one set of actions. The outer
 * component only decides when that view has to start over. The dialogs stand outside the choice
 * between error, loading and program, so a reload doesn't unmount them.
 */
import { CalendarPlus, RefreshCw, Settings2 } from 'lucide-react';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { WorkPage } from '@/app/ui/WorkPage';
import { ConflictReview } from '../editor/ConflictReview';
import { ScheduleEditor } from '../editor/ScheduleEditor';
import { ExportAllButtons } from './ExportAllButtons';
import { LocationDialog } from './LocationDialog';
import { ManagementPanel } from './ManagementPanel';
import { ProgramArea } from './ProgramArea';
import { ProgramFilters } from './ProgramFilters';
import { ProgramInsightDialog } from './ProgramInsightDialog';
import { ClosedDayNotice, DataQualityNotice, WorkbookNotice } from './ProgramNotices';
import { ProgramStatistics } from './ProgramStatistics';
import { useClassProgram } from './useClassProgram';

/**
 * The hook has to be called below the key, not here: React drops state only in what is mounted
 * under a changed key, so state held in this component would survive a change of school or role.
 */
export function ClassProgramPage() {
  const { nimbraContext, access } = useWorkspace();
  // Another school, year or function starts anew: nothing chosen or open belongs to it.
  const scope = [scopeIdentity(nimbraContext), access.role, nimbraContext.active_work_mode].join(' ');
  return <ClassProgramView key={scope} />;
}

const viewLabels = { class: 'Class program', teacher: 'Teacher program' };

function ClassProgramView() {
  const page = useClassProgram();
  const { outcome } = page;
  // Loading counts as waiting only while the open view has nothing to show. During a refresh the
  // old program stays and just the button looks busy, whereas a loaded class program doesn't count
  // for the teacher view.
  const waiting = page.loading && !(page.view === 'teacher' ? page.teacherProgram : page.classProgram);
  // The error is asked for before `waiting`: if both hold during a retry, the error panel stays
  // and marks the retry as running instead of giving way to the loading panel.
  return (
    <WorkPage
      eyebrow="Authorized schedule"
      title="Class & Teacher Program"
      about="Wire sections, subjects, teachers, time slots, classrooms, laboratories, and workshops into one shared schedule."
      actions={
        <>
          {page.view === 'class' && page.classProgram?.can_manage && (
            <Button icon={CalendarPlus} onClick={page.addSchedule}>
              Add schedule
            </Button>
          )}
          <ExportAllButtons page={page} what="all programs" />
          {page.manageable && (
            <Button
              icon={Settings2}
              aria-label="Manage class program"
              aria-pressed={page.managing}
              onClick={page.toggleManaging}
            >
              Manage
            </Button>
          )}
          <Button icon={RefreshCw} busy={page.loading} onClick={page.refresh}>
            Refresh
          </Button>
        </>
      }
      outcome={<OutcomeNotice outcome={outcome} />}
      notices={
        <>
          {page.closedDay && <ClosedDayNotice {...page.closedDay} />}
          {page.finding && <DataQualityNotice {...page.finding} />}
          {page.managing && <ManagementPanel page={page} />}
          <ConflictReview page={page} />
          <WorkbookNotice source={page.source} />
        </>
      }
      views={
        <Tabs
          label="Program"
          items={page.views.map((view) => ({ key: view, label: viewLabels[view] }))}
          value={page.view}
          onChange={page.showView}
        />
      }
      choices={<ProgramFilters page={page} />}
    >
      {page.loadError ? (
        <StatePanel type="error" message={page.loadError} onRetry={page.retry} retrying={page.loading} />
      ) : waiting ? (
        <StatePanel title="Loading the class program" />
      ) : (
        <>
          <ProgramStatistics page={page} />
          <ProgramArea page={page} />
        </>
      )}
      <LocationDialog page={page} />
      {page.edited && (
        <ScheduleEditor
          edited={page.edited}
          page={page}
          onSaved={page.scheduleSaved}
          onClose={page.closeEditor}
        />
      )}
      <ProgramInsightDialog page={page} />
      {page.questions}
    </WorkPage>
  );
}
