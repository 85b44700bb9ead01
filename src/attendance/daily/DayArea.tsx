import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { OwnAttendanceRecord } from '../self/OwnAttendanceRecord';
import type { DailyAttendance } from './dailyAttendance';
import { MarkTiles } from './roster/MarkTiles';
import { RosterList } from './roster/RosterList';
import { RosterTools } from './roster/RosterTools';

/** The roster of one period, or a learner's own record in its place. */
export function DayArea({ page }: { page: DailyAttendance }) {
  const { own, canEdit, isStaffView } = page;
  const { data: roster, error, reload } = page.roster;
  if (!roster) {
    if (!error) return <StatePanel title="Loading scheduled attendance" />;
    return <StatePanel type="error" message={error} onRetry={() => void reload()} />;
  }
  return (
    <>
      {error && <Notice tone="danger">{error}</Notice>}
      {!own && <MarkTiles roster={roster} rows={page.rows} />}
      {roster.schedules.length === 0 && !page.isOfflineCopy && (
        <Notice tone="warning">
          No shared Nimbra class/teacher-program period is scheduled for this subsection, term, and date. Add
          the period in Class & Teacher Program first; advisers and authorized managers may still use an
          unscheduled daily record.
        </Notice>
      )}
      {roster.future_date && (
        <Notice tone="warning">
          Future attendance cannot be taken. Select today or an earlier school day.
        </Notice>
      )}
      {canEdit && <RosterTools page={page} />}
      {own ? (
        <OwnAttendanceRecord
          student={own.learner}
          schedule={roster.selected_schedule}
          history={own.history}
          date={page.selection.date}
        />
      ) : (
        <>
          {isStaffView && (
            <SearchBox label="Search learner or LRN" value={page.search} onChange={page.setSearch} />
          )}
          <RosterList page={page} />
        </>
      )}
    </>
  );
}
