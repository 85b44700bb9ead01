/*
 * Renders the printed sheets of one class record as React elements. `ClassRecordPages` splits the
 * learners by sex and calls its `children` function for the table of each group, between the
 * record's details and, on the last sheet, the footer. The warnings under the title depend on the
 * viewer, on the terms shown and on scores still unsaved. The schedule is worked out anew from the
 * attendance periods whenever the footer renders.
 */
import type { ReactNode } from 'react';
import { splitBySex } from '@/papers/learnerOrder';
import { officialLetterhead } from '@/papers/letterhead';
import { orDash } from '@/papers/orDash';
import { paperSettings } from '@/papers/paperSettings';
import { DocumentTitle, MetaTable, Signature } from '@/papers/pieces';
import { printClockTime } from '@/papers/printClockTime';
import { weekdayNames } from '@/scheduling/programEntries';
import type { AttendancePeriod, ClassRecord, ClassRecordLearner } from './types';
import { isFinalFor } from './views/shownGrades';

/**
 * An empty school name falls back on the setting too, not just a missing one.
 */
const schoolNameOf = (record: ClassRecord) => record.school?.school_name || paperSettings.schoolName;

/**
 * `school`, `section` and `subject` may be absent, and their cells then go through `orDash` with
 * undefined; `load` and `period` must be there.
 */
function ClassRecordMetaTable({ record }: { record: ClassRecord }) {
  const { load, school, period } = record;
  return (
    <MetaTable
      rows={[
        [
          ['SCHOOL', schoolNameOf(record)],
          ['SCHOOL ID', orDash(school?.school_id)],
          ['SCHOOL YEAR', orDash(load.school_year)],
        ],
        [
          ['DISTRICT', orDash(school?.city_name)],
          ['DIVISION', orDash(school?.province_name || paperSettings.divisionName)],
          ['TERM', orDash(period.label)],
        ],
        [
          ['GRADE', orDash(load.section?.grade)],
          ['SECTION', orDash(load.section?.name)],
          ['SUBJECT', orDash(load.subject?.name)],
        ],
      ]}
    />
  );
}

/**
 * The row keys are made of start, end and subject. They stay distinct because `scheduleLines`
 * merges periods that agree in all three.
 */
function ClassSchedule({ record }: { record: ClassRecord }) {
  const lines = scheduleLines(record);
  return (
    <section className="tvr-schedule">
      <h2>CLASS SCHEDULE</h2>
      {lines.length === 0 ? (
        <p className="schedule-empty">No class schedule is assigned.</p>
      ) : (
        <table className="schedule-table">
          <thead>
            <tr>
              <th>Day(s)</th>
              <th>Time</th>
              <th>Subject</th>
            </tr>
          </thead>
          <tbody>
            {lines.map(({ days, start, end, subject }) => (
              <tr key={`${start} ${end} ${subject}`}>
                <td>{days.join(', ')}</td>
                <td>{`${printClockTime(start)} – ${printClockTime(end)}`}</td>
                <td>{subject}</td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
    </section>
  );
}

type ScheduleLine = { days: string[]; start: string; end: string; subject: string };

/** Days with the same time and subject share a line. */
function scheduleLines({ attendance_periods = [], load }: ClassRecord): ScheduleLine[] {
  // Insertion order is print order: the periods arrive sorted, and setting a key again doesn't
  // move it. A line therefore stands at its first day, with later days added behind.
  const lines = new Map<string, ScheduleLine>();
  // The spread protects the record, a prop here, from being reordered by the in-place `sort`.
  for (const { day, time_start, time_end, subject_name } of [...attendance_periods].sort(byDayAndTime)) {
    // Incomplete periods are skipped, so if none is complete the schedule shows its "not assigned"
    // text.
    if (!day || !time_start || !time_end) continue;
    // The period's own subject goes before that of the load; the dash is the last resort and takes
    // part in the grouping like a name.
    const subject = subject_name || load.subject?.name || '—';
    const key = JSON.stringify([time_start, time_end, subject]);
    const line = lines.get(key) ?? { days: [], start: time_start, end: time_end, subject };
    line.days.push(day);
    lines.set(key, line);
  }
  return [...lines.values()];
}

/**
 * Orders by weekday, then by start. The compared texts look like "2 09:30", so the start times
 * need the same number of digits to sort rightly.
 */
function byDayAndTime(a: AttendancePeriod, b: AttendancePeriod): number {
  const order = ({ day, time_start }: AttendancePeriod) => {
    // Days not found in `weekdayNames` go behind all known ones instead of in front, where -1
    // would put them.
    const weekday = weekdayNames.indexOf(day ?? '');
    return `${weekday < 0 ? weekdayNames.length : weekday} ${time_start ?? ''}`;
  };
  return order(a) < order(b) ? -1 : Number(order(a) > order(b));
}

/**
 * The recorded signatory goes before the load's teacher, and an empty position reads "Teacher".
 */
function ClassRecordFooter({ record }: { record: ClassRecord }) {
  const { signatories, load } = record;
  return (
    <footer className="tvr-page-footer">
      <ClassSchedule record={record} />
      <Signature
        className="tvr-signatures"
        label="Prepared by:"
        name={signatories?.prepared_by || load.teacher}
        fallback="Subject Teacher"
        position={signatories?.prepared_by_position || 'Teacher'}
      />
    </footer>
  );
}

/** A teacher's own paper is a working copy; one that a family or the adviser prints passes for the result. */
const isProvisional = (record: ClassRecord, terms: number[]) =>
  record.viewer_mode !== 'staff' &&
  record.has_provisional_grades &&
  terms.some((term) => record.students.some((learner) => !isFinalFor(learner, record, term)));

type PagesProps = {
  record: ClassRecord;
  /** Some still wait on the device. */
  lacksScores: boolean;
  /** Whose grades are on the sheets. */
  terms: number[];
  /**
   * Heads each sheet and also opens its running head.
   */
  title: string;
  className?: string;
  /** The table of a group: MALE or FEMALE, and its learners. */
  children: (group: string, learners: ClassRecordLearner[]) => ReactNode;
};

/** One sheet for the boys and one for the girls; the last one carries the schedule and the signature. */
export function ClassRecordPages({
  record,
  lacksScores,
  terms,
  title,
  className = '',
  children,
}: PagesProps) {
  const { MALE, FEMALE } = splitBySex(record.students);
  const groups = [
    { label: 'MALE', learners: MALE },
    { label: 'FEMALE', learners: FEMALE },
  ].filter(({ learners }) => learners.length > 0);
  // Keeps one sheet, with the footer, for a record that has no learners; otherwise nothing would
  // be printed.
  if (groups.length === 0) groups.push({ label: 'MALE', learners: [] });
  // The running head leaves out missing parts: without a subject, "Scores", "Section A", "Term 1"
  // and MALE give "Scores · Section A · Term 1 · MALE". The "not final" warning needs a viewer
  // other than staff, provisional grades in the record, and at least one learner whose grade isn't
  // final in one of `terms`; with no terms or no learners it stays away. It looks at the whole
  // class, so both sheets carry it even if only one group is affected.
  return groups.map(({ label, learners }, index) => (
    <section
      key={label}
      className={`print-page ${className}`.trim()}
      data-running-head={[
        title,
        record.load.subject?.name,
        record.load.section?.name,
        record.period.label,
        label,
      ]
        .filter(Boolean)
        .join(' · ')}
    >
      {officialLetterhead(schoolNameOf(record))}
      <DocumentTitle title={title} subtitle="Official Subject Class Record">
        {isProvisional(record, terms) && <strong className="failed">GRADES ARE NOT FINAL</strong>}
        {lacksScores && <strong className="failed">INCOMPLETE: SOME SCORES ARE NOT SAVED YET</strong>}
      </DocumentTitle>
      <ClassRecordMetaTable record={record} />
      {children(label, learners)}
      {index === groups.length - 1 && <ClassRecordFooter record={record} />}
    </section>
  ));
}
