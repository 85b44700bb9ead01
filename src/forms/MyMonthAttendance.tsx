/*
 * Loads the learner's own attendance for the current month in Manila and hands it to the calendar.
 * A load asks first for the attendance options, which give the reporting window and the section,
 * and then for the report; outside the window or without a section it ends in a text instead. The
 * turn of the month and news of changed marks lead to further loads. An error is shown in place of
 * a report.
 */
import { useEffect, useState } from 'react';
import { currentManilaMonth } from '@/app/dates/calendarDates';
import { useLoad } from '@/app/http/useLoad';
import { Card } from '@/app/ui/Card';
import { StatePanel } from '@/app/ui/StatePanel';
import { getAttendanceOptions } from '@/attendance/api';
import { getSf2Report, type Sf2Report } from './api';
import { onAttendanceChanged } from './attendanceChanged';
import { Sf2MonthCalendar } from './Sf2MonthCalendar';

type Scope = { school_id?: number | null; school_year_id?: number | null };
type View = { report: Sf2Report } | { empty: string };

async function loadMonth(scope: Scope, month: string, signal: AbortSignal): Promise<View> {
  const { reporting_window, self_section_id } = await getAttendanceOptions({ scope, signal });
  const { min_month, max_month } = reporting_window ?? {};
  // YYYY-MM texts sort in the order of time: with max_month 2026-04 the month 2026-06 is refused,
  // as "2026-04" < "2026-06". A missing bound leaves its side open.
  if ((min_month && min_month > month) || (max_month && max_month < month)) {
    return { empty: 'The current month is outside the selected school year.' };
  }
  if (!self_section_id) {
    return { empty: 'No active enrollment is available for your attendance calendar.' };
  }
  const query = { section_id: self_section_id, month, cumulative: 0 } as const;
  return { report: await getSf2Report(query, { scope, signal }) };
}

type Props = { schoolId?: number | null; schoolYearId?: number | null };

/** A learner's own calendar of this month; it moves on with the date and follows new marks. */
export function MyMonthAttendance({ schoolId, schoolYearId }: Props) {
  const [month, setMonth] = useState(currentManilaMonth);
  const scope = { school_id: schoolId, school_year_id: schoolYearId };
  const { data, loading, error, reload } = useLoad(
    (signal) => loadMonth(scope, month, signal),
    [schoolId, schoolYearId, month],
  );

  // Setting the same text again changes nothing, so a tick leads to a new load only once the month
  // has turned.
  useEffect(() => {
    const timer = setInterval(() => setMonth(currentManilaMonth()), 60_000);
    return () => clearInterval(timer);
  }, []);
  // The effect returns the unsubscribe function, so a new reload replaces the old listener instead
  // of joining it.
  useEffect(() => onAttendanceChanged(() => void reload()), [reload]);

  const refresh = () => void reload();
  if (data && 'report' in data && !error) {
    return <Sf2MonthCalendar data={data.report} month={month} onRefresh={refresh} refreshing={loading} />;
  }
  return (
    <Card>
      {error ? (
        <StatePanel type="error" compact message={error} onRetry={refresh} />
      ) : data && 'empty' in data ? (
        <StatePanel type="empty" compact title="Current month attendance" message={data.empty} />
      ) : (
        <StatePanel compact title="Loading this month’s attendance" />
      )}
    </Card>
  );
}
