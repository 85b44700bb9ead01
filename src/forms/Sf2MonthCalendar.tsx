/*
 * Shows one learner's row of a monthly report as a calendar with a legend, a list of closures and
 * a summary. The learner is chosen first; if there is none, an empty state takes the place of the
 * sheet. The dates of the report become grid cells once, and these cells feed the days, the
 * closures and the question whether the legend needs its entry for incomplete days. A ref to the
 * whole sheet goes to the JPEG button inside it.
 */
import { RefreshCw } from 'lucide-react';
import { useRef } from 'react';
import { monthTitle, weekdays } from '@/app/dates/calendarDates';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { StatePanel } from '@/app/ui/StatePanel';
import type { Sf2Report } from './api';
import { CalendarJpegButton } from './CalendarJpegButton';
import { CalendarDay } from './sf2/CalendarDay';
import { CalendarLegend } from './sf2/CalendarLegend';
import { learnerCalendarDayStatus, noClassText } from './sf2/dayStatus';
import { MonthlySummary } from './sf2/MonthlySummary';
import { MonthNavigation } from './sf2/MonthNavigation';
import { monthGridCells } from './sf2/monthGrid';
import './Sf2MonthCalendar.css';

type Props = {
  data: Sf2Report;
  /** YYYY-MM */
  month: string;
  /** Without it the first learner of the report is shown. */
  studentId?: number | string | null;
  /**
   * Receives the month to go to, as YYYY-MM. Without it the empty state has no navigation.
   */
  onMonth?: (month: string) => void;
  /**
   * Without it there is no Refresh button.
   */
  onRefresh?: () => void;
  /** The report is being read again. */
  refreshing?: boolean;
  /** Makes the class days of an editable report buttons. */
  onSelectDay?: (date: string) => void;
  eyebrow?: string;
};

/** One learner's month of attendance. */
export function Sf2MonthCalendar({
  data,
  month,
  studentId,
  onMonth,
  onRefresh,
  refreshing = false,
  onSelectDay,
  eyebrow = 'My SF2 attendance',
}: Props) {
  const sheet = useRef<HTMLDivElement>(null);
  const title = monthTitle(month);
  // Both ids become numbers, so "31" finds 31. An id that the report lacks finds nobody: falling
  // back on the first learner would show someone else's marks. Null, an empty text and 0 count as
  // no id.
  const learner = studentId
    ? data.students.find(({ id }) => Number(id) === Number(studentId))
    : data.students[0];
  // A month before the enrolment can come without learners, so the navigation stays as the way to
  // another month.
  if (!learner) {
    return (
      <StatePanel
        type="empty"
        title={`${title} attendance`}
        message="No attendance record is available for this learner’s enrollment in this month."
      >
        {onMonth && <MonthNavigation month={month} window={data.reporting_window} onMonth={onMonth} />}
      </StatePanel>
    );
  }

  // The section may be null; the empty object then leaves both names undefined, and they are
  // filtered out below.
  const { grade_name, section_name } = data.section ?? {};
  // Missing parts drop out before joining, so a learner with an LRN but no school name gets no
  // stray separator.
  const identity = [data.school?.school_name, learner.lrn && `LRN: ${learner.lrn}`].filter(Boolean);
  const cells = monthGridCells(month, data.dates);
  // One incomplete day is enough. Cells without a date only fill the grid and have no status to
  // ask for.
  const hasIncomplete = cells.some(
    (cell) => cell.date && learnerCalendarDayStatus(learner, cell) === 'incomplete',
  );

  // A day gets its handler only if the report has can_edit and the parent passes onSelectDay;
  // either one alone leaves the days without it.
  return (
    <div className="sf2-calendar" ref={sheet}>
      <Card eyebrow={eyebrow} title={learner.name}>
        <div className="sf2-calendar__top">
          <div className="sf2-calendar__identity">
            <p>{[grade_name, section_name].filter(Boolean).join(' — ')}</p>
            {identity.length > 0 && <p>{identity.join(' · ')}</p>}
          </div>
          <MonthNavigation month={month} window={data.reporting_window} onMonth={onMonth} />
          <div className="sf2-calendar__actions" data-calendar-export-ignore data-print="hide">
            {onRefresh && (
              <Button icon={RefreshCw} busy={refreshing} onClick={onRefresh}>
                Refresh
              </Button>
            )}
            <CalendarJpegButton targetRef={sheet} filename={`attendance-${learner.name}-${month}`} />
          </div>
        </div>
        <CalendarLegend withIncomplete={hasIncomplete} />
        <div className="sf2-calendar__weekdays" aria-hidden>
          {weekdays.map((weekday) => (
            <span key={weekday}>{weekday}</span>
          ))}
        </div>
        <ol className="sf2-calendar__days">
          {cells.map((cell) =>
            cell.date ? (
              <CalendarDay
                key={cell.key}
                cell={cell}
                learner={learner}
                onSelect={data.can_edit ? onSelectDay : undefined}
              />
            ) : (
              <li key={cell.key} aria-hidden />
            ),
          )}
        </ol>
        {/* Narrow cells have no room for these names; who listens has heard them with the days. */}
        <ul className="sf2-calendar__closures" aria-hidden>
          {cells.map(({ key, ...cell }) =>
            cell.date && noClassText(cell.report) ? (
              <li key={key}>
                <strong>{cell.number}</strong> {noClassText(cell.report)}
              </li>
            ) : null,
          )}
        </ul>
        <MonthlySummary learner={learner} title={title} />
      </Card>
    </div>
  );
}
