import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { gradeBandClass } from '../gradeBands';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord } from '../types';
import { releasedGrade, releasedRows } from './shownGrades';
import './gradeTables.css';

/** The grades that teachers have released, for families: a row for each subject of each child. */
export function ReleasedGradeTable({ records }: { records: readonly ClassRecord[] }) {
  const periods = [...new Set(records.flatMap(periodsOf))].sort();
  return (
    <div className="released-grades">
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
          {releasedRows(records).map(({ record, learner }) => (
            <tr key={`${record.load.id} ${learner.id}`}>
              <th scope="row">{learner.name}</th>
              <td>{record.load.subject?.name}</td>
              {periods.map((period) => (
                <td key={period}>{releasedGrade(record, learner, period)}</td>
              ))}
              <td>
                <strong className={`grade-mark ${gradeBandClass(learner.final_grade)}`}>
                  {learner.final_grade ?? 'Not yet final'}
                </strong>
              </td>
              <td>{learner.final_remarks || 'Not yet final'}</td>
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
