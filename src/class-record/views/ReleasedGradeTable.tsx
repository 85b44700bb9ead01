import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { gradeBandClass } from '../gradeBands';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, Grade } from '../types';
import { notYetFinal, releasedGrade, releasedRows } from './shownGrades';
import './gradeTables.css';

/** The grades that teachers have released, for families: a row for each subject of each child. */
export function ReleasedGradeTable({ records }: { records: readonly ClassRecord[] }) {
  const periods = [...new Set(records.flatMap(periodsOf))].sort();
  const rows = releasedRows(records);
  return (
    <div className="released-grades" style={{ '--term-count': periods.length }}>
      {/* In narrow columns only a screen reader hears it of each grade. */}
      <p className="released-grades__legend" aria-hidden>
        No grade shown: not yet final.
      </p>
      <ResponsiveRecordTable>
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
                <td key={period}>
                  <GradeText grade={releasedGrade(record, learner, period)} />
                </td>
              ))}
              <td>
                <GradeText
                  grade={learner.final_grade ?? notYetFinal}
                  className={`grade-mark ${gradeBandClass(learner.final_grade)}`}
                />
              </td>
              <td>
                <GradeText grade={learner.final_remarks || notYetFinal} />
              </td>
            </tr>
          ))}
        </tbody>
      </ResponsiveRecordTable>
      {records.some(({ has_provisional_grades }) => has_provisional_grades) && (
        <div className="released-grades__watermark" aria-hidden>
          <span>GRADES ARE NOT FINAL</span>
        </div>
      )}
    </div>
  );
}

/** A grade stands out from what is said in its place. */
function GradeText({ grade, className }: { grade: Grade | string; className?: string }) {
  if (typeof grade === 'number') return <strong className={className}>{grade}</strong>;
  return grade === notYetFinal ? <span className="released-grades__not-yet">{grade}</span> : grade;
}
