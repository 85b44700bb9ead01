/*
 * Lays out released grades from several class records in one table, with a row for each pairing of
 * record and learner. The period columns are gathered from all records, so every row has the same
 * cells whatever its own subject uses. For each cell releasedGrade supplies the value and
 * isFinalFor its standing, and GradeText turns the two into markup. If at least one record has
 * provisional grades, a watermark is added.
 */
import { Table } from '@/app/ui/table/Table';
import { gradeBandClass } from '../gradeBands';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, Grade } from '../types';
import { isFinalFor, notYetFinal, releasedGrade, releasedRows } from './shownGrades';
import './gradeTables.css';

/** The grades that teachers have released, for families: a row for each subject of each child. */
export function ReleasedGradeTable({ records }: { records: readonly ClassRecord[] }) {
  // The Set gives a period shared by several records a single column: records with periods 1, 2
  // and 2, 3 make three columns, not four.
  const periods = [...new Set(records.flatMap(periodsOf))].sort();
  // A child can appear in several rows, one per subject, so the row key joins the load id with the
  // learner id. A row is marked as the same learner only by comparing it with the row just before;
  // the first row has none before it and stays unmarked.
  const rows = releasedRows(records);
  return (
    <div className="released-grades" style={{ '--term-count': periods.length }}>
      {/* In narrow columns only a screen reader hears it of each grade. */}
      <p className="released-grades__legend" aria-hidden>
        No grade shown: not yet final.
      </p>
      <Table>
        <thead>
          <tr>
            <th>Learner</th>
            <th>Subject</th>
            {periods.map((period) => (
              <th key={period}>Term {period}</th>
            ))}
            <th>Final grade</th>
            <th>Status</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(({ record, learner }, index) => (
            <tr
              key={`${record.load.id} ${learner.id}`}
              className={
                learner.id === rows[index - 1]?.learner.id ? 'released-grades__same-learner' : undefined
              }
            >
              <th scope="row">{learner.name}</th>
              <td>{record.load.subject?.name}</td>
              {periods.map((period) => (
                <td key={period} data-label={`Term ${period}`}>
                  <GradeText
                    grade={releasedGrade(record, learner, period)}
                    isFinal={isFinalFor(learner, record, period)}
                  />
                </td>
              ))}
              <td data-label="Final grade">
                <GradeText
                  isFinal
                  grade={learner.final_grade ?? notYetFinal}
                  className={`grade-mark ${gradeBandClass(learner.final_grade)}`}
                />
              </td>
              <td data-label="Status">
                <GradeText isFinal grade={learner.final_remarks || notYetFinal} />
              </td>
            </tr>
          ))}
        </tbody>
      </Table>
      {records.some(({ has_provisional_grades }) => has_provisional_grades) && (
        <div className="released-grades__watermark" aria-hidden>
          <span>GRADES ARE NOT FINAL</span>
        </div>
      )}
    </div>
  );
}

/**
 * The class name takes effect only on a final grade that is a number; in the other cases it is
 * dropped.
 */
type GradeProps = { grade: Grade | string; isFinal: boolean; className?: string };

/** A final grade stands out from one that may still change, and from what is said in place of one. */
function GradeText({ grade, isFinal, className }: GradeProps) {
  // Has to precede the type check below, which would return the placeholder as ordinary text
  // without its own style.
  if (grade === notYetFinal) return <span className="open-grade released-grades__not-yet">{grade}</span>;
  // Remarks pass through here: a status such as "Passed" is returned as plain text, even though it
  // is handed in as final.
  if (typeof grade !== 'number') return grade;
  return isFinal ? (
    <strong className={className}>{grade}</strong>
  ) : (
    <span className="open-grade">{grade}</span>
  );
}
