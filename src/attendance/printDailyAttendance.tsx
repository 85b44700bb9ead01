/*
 * Turns a loaded daily roster into a paper sheet and hands it to the print helper as a callback
 * that yields a title and a body. The sheet keeps the learners that count on the day, splits them
 * by sex, and sets each group in its own table body below shared column heads. Text for a missing
 * section or schedule is settled before the markup, so a roster without a schedule still prints.
 */
import { splitBySex } from '@/papers/learnerOrder';
import { officialLetterhead } from '@/papers/letterhead';
import { orDash } from '@/papers/orDash';
import { paperSettings } from '@/papers/paperSettings';
import { DocumentTitle, LearnerGroup, MetaTable, Signature, Signatures } from '@/papers/pieces';
import { printPaper } from '@/papers/printPaper';
import { countsOnDay, type DailyRoster, type RosterLearner } from './dailyRoster';

type PrintedRoster = Pick<DailyRoster, 'school' | 'section' | 'term' | 'selected_schedule' | 'students'>;

/**
 * Widths are percentages and add up to 100, so widening one column means narrowing another. The
 * order must match the cells of learnerRow, and the length is also the column count given to each
 * learner group.
 */
const columns = [
  { heading: '#', width: 4 },
  { heading: "LEARNER'S NAME", width: 28 },
  { heading: 'LRN', width: 14 },
  { heading: 'SEX', width: 6 },
  { heading: 'P/A/L/C', width: 7 },
  { heading: 'TIME IN', width: 10 },
  { heading: 'REMARKS', width: 23 },
  { heading: 'INITIAL', width: 8 },
];

/**
 * Given as the child function of LearnerGroup, which supplies the number. The status shrinks to
 * its first letter, so "present" prints P, and a learner without a status gets an empty cell. The
 * last cell stays blank for the handwritten initial.
 */
const learnerRow = (learner: RosterLearner, number: number) => (
  <tr key={learner.id}>
    <td>{number}</td>
    <td className="name">{learner.name}</td>
    <td>{learner.lrn}</td>
    <td>{learner.sex}</td>
    <td className="status">{learner.status?.charAt(0).toUpperCase()}</td>
    <td>{orDash(learner.time_in)}</td>
    <td>{orDash(learner.remarks)}</td>
    <td />
  </tr>
);

/** A class that needs two sheets has the girls on the second one, not its last three learners. */
const LearnerRows = ({ label, learners }: { label: string; learners: RosterLearner[] }) => (
  <tbody style={{ breakInside: 'avoid' }}>
    <LearnerGroup label={label} learners={learners} columnCount={columns.length}>
      {learnerRow}
    </LearnerGroup>
  </tbody>
);

function DailyAttendanceSheet({ roster, date }: { roster: PrintedRoster; date: string }) {
  const { school, section, term, selected_schedule: schedule, students } = roster;
  // Filtering comes before the split, so a learner who doesn't count on this day appears in
  // neither group.
  const { MALE, FEMALE } = splitBySex(students.filter(countsOnDay));
  // A schedule with no times still prints the hyphen and the room, while a roster with no schedule
  // prints a single dash.
  const timeAndRoom = schedule
    ? `${schedule.time_start ?? ''}-${schedule.time_end ?? ''} · ${orDash(schedule.room)}`
    : '—';
  const gradeAndSection = `${section?.grade_name ?? ''} - ${section?.section_name ?? ''}`;
  // An empty subject name falls back as well as a missing one, which ?? would let through.
  const subject = schedule?.subject_name || 'Unscheduled attendance';
  return (
    <section data-running-head={['Daily attendance', subject, gradeAndSection, date].join(' · ')}>
      {officialLetterhead(school?.school_name || section?.school_name || paperSettings.schoolName)}
      <DocumentTitle title="SUBJECT-BASED DAILY ATTENDANCE" />
      <MetaTable
        rows={[
          [
            ['DATE', date],
            ['GRADE & SECTION', gradeAndSection],
            ['TERM', term],
          ],
          [
            ['SUBJECT', subject],
            ['TEACHER', schedule?.teacher],
            ['TIME / ROOM', timeAndRoom],
          ],
        ]}
      />
      <table className="records">
        <thead>
          <tr>
            {columns.map(({ heading, width }) => (
              <th key={heading} style={{ width: `${width}%` }}>
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <LearnerRows label="MALE" learners={MALE} />
        <LearnerRows label="FEMALE" learners={FEMALE} />
      </table>
      <Signatures>
        <Signature name={schedule?.signatory ?? schedule?.teacher} position="Subject Teacher" />
        <Signature name={section?.adviser_name} position="Class Adviser" />
      </Signatures>
    </section>
  );
}

/**
 * Prints the attendance of one section, date and period, with room for the learners' initials. Call it while the click
 * is handled.
 */
export const printDailyAttendance = (roster: PrintedRoster, date: string): Promise<void> =>
  printPaper(() => ({
    title: `Attendance - ${roster.section?.section_name ?? ''} - ${date}`,
    body: <DailyAttendanceSheet roster={roster} date={date} />,
  }));
