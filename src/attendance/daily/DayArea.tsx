/*
 * Draws the daily view from the page object: a loading or error panel until a roster exists, then
 * any notices and below them either the learner's own record or the grid for marking. The grid
 * gets its learners, rows and refusals from the same page object as the toolbar around it, so both
 * show the same state.
 */
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { useOwnProgramTab } from '@/scheduling/ownProgram';
import { OwnAttendanceRecord } from '../self/OwnAttendanceRecord';
import type { DailyAttendance } from './dailyAttendance';
import { RosterGrid } from './roster/RosterGrid';

/** The roster of one period, or a learner's own record in its place. */
export function DayArea({ page }: { page: DailyAttendance }) {
  const ownProgram = useOwnProgramTab();
  const { own, learners } = page;
  const { data: roster, error, reload } = page.roster;
  // Without a roster, the error tells a failed load from a running one.
  if (!roster) {
    if (!error) return <StatePanel title="Loading scheduled attendance" />;
    return <StatePanel type="error" message={error} onRetry={() => void reload()} />;
  }
  // An error beside an existing roster is a notice above it, so the marks on screen stay in view.
  // An offline copy with no schedules doesn't claim that none exist. The hint to add a period is
  // for staff, and is_class_day must be exactly false to hold it back; a missing value counts as a
  // class day.
  return (
    <>
      {error && <Notice tone="danger">{error}</Notice>}
      {roster.schedules.length === 0 && !page.isOfflineCopy && (
        <Notice tone="warning">
          No shared Nimbra class/teacher-program period is scheduled for this subsection, term, and date.
          {page.access.isStaff &&
            roster.is_class_day !== false &&
            ` Add the period in ${ownProgram ?? 'Class & Teacher Program'} first; advisers and authorized managers may still use an unscheduled daily record.`}
        </Notice>
      )}
      {own ? (
        <OwnAttendanceRecord
          student={own.learner}
          schedule={roster.selected_schedule}
          history={own.history}
          date={page.selection.date}
        />
      ) : (
        learners && (
          <RosterGrid
            learners={learners}
            list={page.list}
            refusals={page.refusals}
            canEdit={page.canEdit}
            windows={roster.time_windows}
            rows={page.rows}
          />
        )
      )}
    </>
  );
}
