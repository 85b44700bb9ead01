import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { gradeBandClass } from '../gradeBands';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord } from '../types';
import { releasedGrade } from './shownGrades';
import './gradeTables.css';

/** The grades of a subject that its teacher has released, for families. */
export function ReleasedGradeTable({ record }: { record: ClassRecord }) {
  const periods = periodsOf(record);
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
          {record.students.map((learner) => (
            <tr key={learner.id}>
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
      {record.has_provisional_grades && (
        <div className="released-grades__watermark" aria-hidden>
          <span>GRADES ARE NOT FINAL</span>
        </div>
      )}
    </div>
  );
}
