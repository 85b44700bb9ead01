/*
 * Draws the views that span more than one day. Both branches send a picked month or day back
 * through the page's choose, which changes the selection they are drawn from.
 */
import { LearnerSf2Panel } from '../LearnerSf2Panel';
import { AttendanceRangeView } from '../range/AttendanceRangeView';
import type { DailyAttendance } from './dailyAttendance';

/** The week, the month and the calendar: of the section, or of the one learner whom the page is about. */
export function RangeArea({ page }: { page: DailyAttendance }) {
  const { selection, calendarLearner, scope, range, choose } = page;
  const { view, section, date } = selection;
  // Besides drawing nothing, this narrows the type of view for the range view below.
  if (view === 'day') return null;
  // The panel's key names school, year, section and learner, so a change in one starts it afresh,
  // while paging to another month keeps it mounted. A calendar without a learner falls through to
  // the section's view.
  if (view === 'calendar' && calendarLearner) {
    return (
      <LearnerSf2Panel
        key={`${scope.school_id}:${scope.school_year_id}:${section}:${calendarLearner.id}`}
        studentId={calendarLearner.id}
        sectionId={section}
        schoolId={scope.school_id}
        schoolYearId={scope.school_year_id}
        month={date.slice(0, 7)}
        onMonth={(month) => void choose({ date: `${month}-01` })}
        onChanged={() => void page.roster.reload()}
      />
    );
  }
  return (
    <AttendanceRangeView
      view={view}
      range={range}
      familyView={!page.isStaffView}
      onRetry={() => void range.reload()}
      onOpenLearner={page.rows.openHistory}
      onSelectDate={(day) => void choose({ date: day, view: 'day' })}
    />
  );
}
