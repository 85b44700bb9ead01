/*
 * Renders a printable page with one row for each learner of a group and five empty day cells to
 * fill in by hand. The report supplies the names, learners and class days, while the caller picks
 * the week and the group. Cells on which no mark is expected are flagged for shading.
 */
import type { Sf2Report } from '@/forms/api';
import '@/papers/paper.css';
import { paperSettings } from '@/papers/paperSettings';
import { Seal } from '@/papers/Seal';
import { formatShortDay, type TermSegment } from './weeks';
import './WeeklySheet.css';

/**
 * Sets both the slice of learners and their numbering, so whoever works out the groups has to
 * divide by this same number.
 */
export const learnersOnPage = 30;

type Props = {
  report: Sf2Report;
  segment: TermSegment;
  /**
   * Read by position, from Monday to Friday. A day outside the sheet keeps its place as an empty
   * string; leaving it out would move later dates under the wrong weekday.
   */
  week: string[];
  /** From 0: which thirty of the learners stand on the page. */
  group: number;
  /**
   * Only printed in the footer; it has no part in choosing the learners.
   */
  page: number;
};

/** One page of a week on which a class is marked by hand. */
export function WeeklySheet({ report, segment, week, group, page }: Props) {
  const { school, section, school_year, students, dates } = report;
  // Group 1 starts at index 30, so it shows learners 31 to 60 and its first row is numbered 31.
  const first = group * learnersOnPage;
  const shown = students.slice(first, first + learnersOnPage);
  // Holds only dates that the report lists as having no classes; a date that the report lacks is
  // not shaded for that.
  const closed = new Set(dates.filter(({ is_class_day }) => !is_class_day).map(({ date }) => date));
  // Without the empty places, so that the range in the subtitle runs from the first real date to
  // the last.
  const days = week.filter(Boolean);
  // Missing names, and the `false` that a week without dates leaves here, are dropped before
  // joining, so no stray separator appears.
  const subtitle = [
    section?.grade_name,
    section?.section_name,
    `Term ${segment.term}`,
    days.length > 0 && `${formatShortDay(days[0] ?? '')}–${formatShortDay(days.at(-1) ?? '')}`,
  ];
  // React writes a false `data-closed` as the text `false`, so styles have to match the value and
  // not the mere presence of the attribute.
  return (
    <article className="paper weekly-sheet">
      <header>
        <Seal of="division" />
        <div>
          <p className="weekly-sheet__department">{paperSettings.department}</p>
          <p>{paperSettings.division}</p>
          <p>{school?.school_name || 'SCHOOL'}</p>
          <h1>WEEKLY BLANK ATTENDANCE SHEET</h1>
          <p className="weekly-sheet__class">{subtitle.filter(Boolean).join(' · ')}</p>
        </div>
        <Seal of="school" />
      </header>
      <div className="weekly-sheet__facts">
        <p>School Year: {school_year?.year_label}</p>
        <p>Class Adviser: {section?.adviser_name || '_'.repeat(28)}</p>
        <p>
          Term {segment.term} segment: {segment.start} to {segment.end}
        </p>
      </div>
      <table>
        <thead>
          <tr>
            <th>No.</th>
            <th>Name of Learner</th>
            {['MON', 'TUE', 'WED', 'THU', 'FRI'].map((day, index) => (
              <th key={day}>
                {day}
                <br />
                {formatShortDay(week[index] ?? '')}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shown.map(({ id, name, excluded_dates }, index) => (
            <tr key={id}>
              <td>{first + index + 1}</td>
              <td>{name}</td>
              {week.map((date, day) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a weekday is told by its place
                <td key={day} data-closed={!date || closed.has(date) || excluded_dates?.includes(date)} />
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <div className="weekly-sheet__legend">
        <p>
          Codes: blank Present · X Absent · upper-half Morning absent · lower-half Afternoon absent · C
          Cutting class · L Late
        </p>
        <p>
          Prepared by: {'_'.repeat(30)}&emsp;Checked by: {'_'.repeat(30)}
        </p>
      </div>
      <footer>Blank weekly sheet · Page {page}</footer>
    </article>
  );
}
