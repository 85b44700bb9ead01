import { Fragment } from 'react';
import { Table } from '@/app/ui/Table';
import { sexGroupHeaderAt } from '@/papers/learnerOrder';
import { SexGroupRow } from '@/papers/SexGroupRow';
import { gradeBandClass, isFailingGrade } from '../gradeBands';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, ClassRecordLearner } from '../types';
import { LearnerButton } from './LearnerButton';
import './gradeTables.css';

type Props = {
  record: ClassRecord;
  /** The learners to show, boys first. */
  students: ClassRecordLearner[];
  onStudent: (learner: ClassRecordLearner) => void;
};

/** The finalized grades of the section, for its adviser. */
export function AdviserGradeTable({ record, students, onStudent }: Props) {
  const periods = periodsOf(record);
  return (
    <Table className="grade-table">
      <thead>
        <tr>
          <th>Learner</th>
          {periods.map((period) => (
            <th key={period}>Term {period}</th>
          ))}
          <th>Final grade</th>
          <th>Status</th>
        </tr>
      </thead>
      <tbody>
        {students.map((learner, row) => {
          const { final_grade, final_remarks, final_descriptor } = learner;
          const group = sexGroupHeaderAt(students, row);
          return (
            <Fragment key={learner.id}>
              {group && <SexGroupRow label={group} columnCount={periods.length + 3} />}
              <tr className={isFailingGrade(final_grade) ? 'grade-table__failed' : undefined}>
                <th scope="row" className="student-column">
                  <LearnerButton learner={learner} number={row + 1} onStudent={onStudent} />
                </th>
                {periods.map((period) => (
                  <td key={period}>
                    {record.finalized_periods?.includes(period) && learner.term_grades?.[period]}
                  </td>
                ))}
                <td>
                  <strong className={`grade-mark ${gradeBandClass(final_grade)}`}>{final_grade}</strong>
                </td>
                <td>{(final_grade ?? null) !== null && (final_remarks || final_descriptor)}</td>
              </tr>
            </Fragment>
          );
        })}
      </tbody>
    </Table>
  );
}
