/*
 * Shows a learner's attendance over a school year: open findings first, then a strip of counts by
 * month and a calendar for each month. Months and findings are loaded apart. SectionGuard wraps
 * the months, while Findings deals with its own loading, so the calendars don't wait for the
 * findings. Days picked on a card or in a calendar leave through the same onDay; the tab itself
 * saves nothing.
 */
import { useRef } from 'react';
import { Link } from 'react-router';
import { monthTitle, shortMonthLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import type { Loaded } from '@/app/http/useLoad';
import { schoolFormTests } from '@/app/routes/guardRules';
import { useWorkspace } from '@/app/shell/workspace';
import { CountStrip } from '@/app/ui/CountStrip';
import { counted } from '@/app/ui/counted';
import { StatePanel } from '@/app/ui/StatePanel';
import type { Sf2Report } from '@/forms/api';
import { Sf2MonthCalendar } from '@/forms/Sf2MonthCalendar';
import type { DataQualityFinding } from '@/support/api';
import { AttendanceFindingCard } from './AttendanceFindingCard';
import { attendanceFindingsOf } from './findings';
import type { ProfileLearner } from './records';
import { SectionGuard } from './SectionGuard';
import { TabSection } from './TabSection';

type Props = {
  learner: ProfileLearner;
  attendance: Loaded<Sf2Report[]>;
  quality: Loaded<DataQualityFinding[]>;
  onDay: (date: string) => void;
  onRefresh: () => void;
};

export function AttendanceTab({ learner, attendance, quality, onDay, onRefresh }: Props) {
  const { access, nimbraContext } = useWorkspace();
  // Both pages open in the year of the workspace, which doesn't have the classes of another one.
  const isOfYear = learner.school_year_id === nimbraContext.school_year?.id;

  // Gives pairs of label and path, or none for a learner of another school year. Daily Attendance
  // comes first, and the SF2 report follows only if the user's access passes the rule for that
  // form.
  function linksOf(months: Sf2Report[]): [label: string, to: string][] {
    if (!isOfYear) return [];
    const place = `section_id=${learner.section_id ?? ''}&student=${learner.id}`;
    // Counts on the months running from oldest to newest. They compare as text because year and
    // month have a fixed width: a last month of 2024-03, seen in 2025-07, adds the date
    // 2024-03-01, while a last month that is the current one adds none.
    const last = months.at(-1)?.month;
    // Today lies outside of a year that is over.
    const day = last && last < manilaDate().slice(0, 7) ? `&date=${last}-01` : '';
    // The annotation keeps this a pair; without it TypeScript would infer string[], which the
    // return type refuses.
    const daily: [string, string] = ['Daily Attendance', `/attendance?${place}${day}`];
    return schoolFormTests.sf2(access) ? [daily, ['SF2 report', `/attendance/sf2?${place}`]] : [daily];
  }

  return (
    <SectionGuard module={attendance} title="attendance record">
      {(months) => (
        <TabSection
          eyebrow="School-year attendance calendar"
          title="Attendance record"
          text="Every month from the start of the selected school year through the current month appears below. Authorized administrators, school heads, and the class adviser can select an eligible day to update its subject-period attendance."
          links={linksOf(months)}
        >
          <Findings learner={learner} quality={quality} onDay={onDay} />
          <LearnerYearAttendance
            months={months}
            learnerId={learner.id}
            refreshing={attendance.loading}
            onDay={onDay}
            onRefresh={onRefresh}
          />
          <p className="profile-tab__text">
            Calendar results use the same subject-period PALC reconciliation as Daily Attendance and SF2.
            Future, no-class, weekend, and out-of-enrollment dates remain view-only.
          </p>
        </TabSection>
      )}
    </SectionGuard>
  );
}

function Findings({ learner, quality, onDay }: Pick<Props, 'learner' | 'quality' | 'onDay'>) {
  // Data is asked for before the loading flag, so findings at hand stay in view while they are
  // loaded again. When loading has ended without data, nothing is shown.
  if (!quality.data) {
    return quality.loading ? <p role="status">Checking this learner’s attendance evidence…</p> : null;
  }
  // Narrowed to this learner once, so the number in the summary and the cards below it come from
  // the same list.
  const findings = attendanceFindingsOf(quality.data, learner.id);
  if (findings.length === 0) return null;
  return (
    <details className="profile-tab__findings">
      <summary>
        <strong>
          {counted(findings.length, 'attendance finding')} {findings.length === 1 ? 'needs' : 'need'}{' '}
          attention
        </strong>
      </summary>
      <div className="profile-tab__findings-head">
        <p className="eyebrow">Data-quality findings</p>
        <Link to="/data-quality">Open Data Quality Center</Link>
      </div>
      <div className="profile-tab__cards">
        {findings.map((finding) => (
          <AttendanceFindingCard
            key={finding.id}
            finding={finding}
            sectionName={learner.section_name}
            onDay={onDay}
          />
        ))}
      </div>
    </details>
  );
}

type YearProps = {
  months: Sf2Report[];
  learnerId: number;
  /**
   * True while the months load again with the present ones still on show; it is passed on to each
   * calendar.
   */
  refreshing: boolean;
  onDay: (date: string) => void;
  onRefresh: () => void;
};

/**
 * The strip and the calendars are both drawn from `months` in the same order, and the index is all
 * that ties a count to its calendar. Sorting or filtering one of them alone would make the counts
 * jump to the wrong month.
 */
function LearnerYearAttendance({ months, learnerId, refreshing, onDay, onRefresh }: YearProps) {
  // Holds the element whose direct children are the calendars. A child is found by its place, so
  // there must be one element for each month and nothing else: a heading put inside would shift
  // every jump by one.
  const list = useRef<HTMLDivElement>(null);
  if (months.length === 0) {
    return <StatePanel type="empty" compact title="No school-year attendance months are available." />;
  }
  // The optional steps make this do nothing while the list isn't mounted or has no child at that
  // place.
  const show = (index: number) => list.current?.children[index]?.scrollIntoView({ block: 'start' });
  // In the counts, the ids of a report are made numbers before they are compared with learnerId,
  // as a string would never be strictly equal to it. A month whose report lacks the learner, or
  // gives no count, shows 0.
  return (
    <>
      <CountStrip
        label="Days recorded by month"
        counts={months.map(({ month, students }, index) => ({
          label: shortMonthLabel(`${month}-01`),
          value: students.find(({ id }) => Number(id) === learnerId)?.days_recorded ?? 0,
          title: `Show ${monthTitle(month)}`,
          // The third month, for instance, has index 2 and scrolls to the third calendar.
          onSelect: () => show(index),
        }))}
      />
      <div className="profile-tab__months" ref={list}>
        {months.map((report) => (
          <Sf2MonthCalendar
            key={report.month}
            data={report}
            month={report.month}
            studentId={learnerId}
            eyebrow="School-year SF2 attendance"
            refreshing={refreshing}
            onRefresh={onRefresh}
            onSelectDay={onDay}
          />
        ))}
      </div>
    </>
  );
}
