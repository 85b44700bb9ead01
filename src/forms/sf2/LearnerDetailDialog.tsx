/*
 * Opens a dialog on one learner's month, built from the report already at hand. It joins the
 * calendar, links to related pages, a list of facts and a bar chart. Totals come from the
 * learner's record, except for the days of cutting class, which are counted here. A handler for
 * choosing a day changes both the calendar's behaviour and its place in the dialog.
 */
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { FactList } from '@/app/ui/FactList';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { Sf2Learner, Sf2Report } from '../api';
import { Sf2MonthCalendar } from '../Sf2MonthCalendar';
import { shortenSf2Remarks } from '../sf2Reasons';
import { sf2MonthName } from './monthName';
import './LearnerDetailDialog.css';

type Props = {
  /**
   * Should be one of the report's learners, because the calendar gets the whole report and just
   * this learner's id.
   */
  learner: Sf2Learner;
  report: Sf2Report;
  /** Makes the days of the calendar buttons. */
  onSelectDay?: (date: string) => void;
  onClose: () => void;
};

/** One learner's month out of the report. */
export function LearnerDetailDialog({ learner, report, onSelectDay, onClose }: Props) {
  const { month, section } = report;
  // Missing days and totals fall back to empty and 0, so the sums, the count and the chart work
  // for a learner without any attendance.
  const { id, name, days = {}, present = 0, late = 0, absent = 0 } = learner;
  // The tab goes through `URLSearchParams`, which escapes it for the address.
  const profile = (tab: string) => `/students/${id}?${new URLSearchParams({ tab })}`;
  // Leads to the first day in the learner's record, in the order in which the days were received,
  // or to the first of the month when there are none: "2026-06" becomes "2026-06-01". A missing
  // section gives an empty `section_id`.
  const periods = new URLSearchParams({
    section_id: String(section?.id ?? ''),
    student: String(id),
    date: Object.keys(days)[0] ?? `${month}-01`,
  });
  // Counts days whose result is exactly `cutting_class`; the record is read here for no separate
  // total of them.
  const cutting = Object.values(days).filter((result) => result === 'cutting_class').length;
  // Where its days are the way to correct them, it comes first.
  const calendar = (
    <Sf2MonthCalendar
      data={report}
      month={month}
      studentId={id}
      eyebrow="Learner SF2 attendance"
      onSelectDay={onSelectDay}
    />
  );
  // The calendar is placed once: above the links when days can be chosen, otherwise at the end.
  // Late days are added to the present ones in the facts but have their own bar in the chart: 15
  // present and 2 late read as 17 above and as 15 and 2 below.
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Official SF2 learner detail"
      title={name || 'Learner attendance'}
      onClose={onClose}
    >
      {onSelectDay && calendar}
      <nav className="sf2-learner__links" aria-label="More about the learner">
        <Link className="button button--secondary" to={profile('attendance')}>
          Learner attendance profile
        </Link>
        <Link className="button button--secondary" to={profile('other-information')}>
          Other information
        </Link>
        <Link className="button button--secondary" to={`/attendance?${periods}`}>
          Daily Attendance periods
        </Link>
      </nav>
      <FactList
        facts={[
          ['Section', section?.section_name],
          ['Month', sf2MonthName(month)],
          ['Enrollment date', dateLabel(learner.enrollment_date) || 'Not recorded'],
          ['Enrollment classification', learner.late_enrollment_remark || 'Enrolled by the first Friday'],
          ['Present / late', present + late],
          ['Absent', absent],
          ['Incomplete period days', learner.incomplete_days?.length ?? 0],
          ['Remarks', shortenSf2Remarks(learner.remarks) || 'None'],
        ]}
      />
      <MiniBarChart
        beside
        title="Monthly attendance summary"
        tone="teal"
        data={[
          { label: 'Present', total: present },
          { label: 'Late', total: late },
          { label: 'Absent', total: absent },
          { label: 'Cutting class', total: cutting },
        ]}
      />
      {!onSelectDay && calendar}
    </ModalDialog>
  );
}
