/*
 * Renders a learner's own mark for one period and, below it, their attendance by month. The two
 * parts are fed separately: the card comes from the roster row and schedule passed in, the table
 * from a `history` load that the caller owns. So the card is readable while the history is still
 * loading or has failed.
 */
import type { ComponentProps } from 'react';
import { dateLabel, monthTitle } from '@/app/dates/calendarDates';
import { formatClockTime, formatTimeRange } from '@/app/dates/clockText';
import type { Loaded } from '@/app/http/useLoad';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { StatePanel } from '@/app/ui/StatePanel';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { AttendanceHistory } from '../api';
import { type AttendanceMark, palcLabels, palcLetters } from '../marks';
import { RecorderIcon } from '../RecorderIcon';
import type { RecorderInfo } from '../recorderRoleIcon';
import '../marks.css';
import './OwnAttendanceRecord.css';

/**
 * The period's data is taken as already loaded; only `history` carries its own loading and error
 * state.
 */
type Props = {
  /** The learner's own row of the roster. */
  student: {
    /**
     * Null means no mark yet: the card then shows a dash and "Not yet recorded".
     */
    status: AttendanceMark | null;
    time_in?: string | null;
    remarks?: string | null;
    approved_by?: RecorderInfo | null;
    recorded_by?: RecorderInfo | null;
  };
  /**
   * Without a start time, the card says "No scheduled period", even when a subject name is there.
   */
  schedule?: { subject_name?: string | null; time_start?: string | null; time_end?: string | null } | null;
  history: Pick<Loaded<AttendanceHistory>, 'data' | 'loading' | 'error'>;
  date: string;
};

/** What a learner sees in place of the class roster. */
export function OwnAttendanceRecord({ student, schedule, history, date }: Props) {
  const { status, time_in, remarks, approved_by, recorded_by } = student;
  const times = schedule?.time_start
    ? formatTimeRange(schedule.time_start, schedule.time_end)
    : 'No scheduled period';
  // Remarks are left out for "present" alone. A period with no mark yet keeps the row, as do the
  // other marks. The approver is preferred, and whoever recorded the mark stands in where there is
  // none.
  const facts: ComponentProps<typeof FactList>['facts'] = [
    ['Time in', formatClockTime(time_in)],
    ...(status === 'present' ? [] : [['Remarks', remarks] as const]),
    ['Approved by', <RecorderIcon key="recorder" approval={approved_by ?? recorded_by} />],
  ];
  return (
    <>
      <Card
        eyebrow="My scheduled-period record"
        title={schedule?.subject_name || 'Unscheduled attendance'}
        aside={
          <p className="own-record__status" data-mark={status ?? ''}>
            <strong>{status ? palcLetters[status] : '—'}</strong>{' '}
            {status ? palcLabels[status] : 'Not yet recorded'}
          </p>
        }
      >
        <p>
          {dateLabel(date)} · {times}
        </p>
        <FactList className="own-record__facts" facts={facts} />
      </Card>
      <MonthlyRecord history={history} />
    </>
  );
}

/**
 * The order must match the cells in the rows of `MonthlyRecord`. The length also sets how far the
 * empty-table row spans, eight columns now, so a new column needs a heading here and a cell there.
 */
const heads = ['Month', 'Days', 'Present', 'Late', 'Absent', 'Cutting', 'Periods', 'Rate'];

/**
 * Picks one of three views in a fixed order: error, first loading, table. The figures, the rate
 * included, are printed as they come in; nothing is added up here.
 */
function MonthlyRecord({ history: { data, loading, error } }: Pick<Props, 'history'>) {
  // Comes first, so an error replaces the table even when earlier data is still at hand.
  if (error) return <StatePanel type="error" message={error} />;
  // Only a load without data shows the panel; while a reload runs, the table stays in place.
  if (!data && loading) return <StatePanel compact title="Loading my Nimbra attendance history" />;
  // No data and no months end alike: an empty list, and the single row saying that there are no
  // records.
  const months = data?.monthly_summary ?? [];
  return (
    <Card eyebrow="Shared Nimbra records" title="Attendance by month">
      <p>Present and late periods count as attended.</p>
      <ResponsiveRecordTable className="table--figures">
        <thead>
          <tr>
            {heads.map((head) => (
              <th key={head} scope="col">
                {head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {months.map((entry) => (
            <tr key={entry.month}>
              <th scope="row">{monthTitle(entry.month)}</th>
              <td>{entry.days}</td>
              <td>{entry.present}</td>
              <td>{entry.late}</td>
              <td>{entry.absent}</td>
              <td>{entry.cutting_class}</td>
              <td>{entry.periods}</td>
              <td>{entry.rate}%</td>
            </tr>
          ))}
          {months.length === 0 && (
            <tr>
              <td colSpan={heads.length}>No encoded Nimbra attendance records yet.</td>
            </tr>
          )}
        </tbody>
      </ResponsiveRecordTable>
    </Card>
  );
}
