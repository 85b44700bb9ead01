import { Fragment } from 'react';
import { Table } from '@/app/ui/Table';
import { sexGroupHeaderAt } from '@/papers/learnerOrder';
import { SexGroupRow } from '@/papers/SexGroupRow';
import { gradeBandClass, isFailingGrade } from '../gradeBands';
import { periodsOf, weightsIn } from '../gradingPeriods';
import { scoreGuideEvents } from '../scoreGuide';
import type { ClassRecord, ClassRecordLearner, PeriodSummary } from '../types';
import { LearnerButton } from './LearnerButton';
import './gradeTables.css';

type Props = {
  record: ClassRecord;
  /** The learners to show, boys first. */
  students: ClassRecordLearner[];
  /** How many learners come before these. */
  offset: number;
  onStudent: (learner: ClassRecordLearner) => void;
};

const components = [
  { code: 'written_work', label: 'WW' },
  { code: 'performance_task', label: 'PT' },
  { code: 'quarterly_exam', label: 'ST/TE' },
] as const;

const figures: (keyof PeriodSummary)[] = [
  'written_work_ws',
  'performance_task_ws',
  'quarterly_exam_ws',
  'initial_grade',
];

/** Every term's weighted scores and the final grade, for the teacher. */
export function FinalGradeTable({ record, students, offset, onStudent }: Props) {
  const periods = periodsOf(record);
  const finalColumn = 4 * periods.length + 1;
  return (
    <Table
      className="grade-table"
      style={{ minWidth: Math.max(1100, 400 + periods.length * 4 * 92) }}
      {...scoreGuideEvents}
    >
      <thead>
        <tr>
          <th rowSpan={2}>Learners’ names</th>
          {periods.map((period) => (
            <th key={period} colSpan={4} className="grade-table__period">
              T{period}
            </th>
          ))}
          <th rowSpan={2} data-column={finalColumn}>
            Final grade
          </th>
          <th rowSpan={2}>Remarks</th>
        </tr>
        <tr>
          {periods.map((period, index) => (
            <Fragment key={period}>
              {components.map(({ code, label }, place) => (
                <th key={code} data-column={4 * index + 1 + place}>
                  {label} <small>{weightsIn(record, period)[code] ?? '—'}%</small>
                </th>
              ))}
              <th data-column={4 * index + 4}>Initial</th>
            </Fragment>
          ))}
        </tr>
      </thead>
      <tbody>
        {students.map((learner, row) => {
          const group = sexGroupHeaderAt(students, row);
          return (
            <Fragment key={learner.id}>
              {group && <SexGroupRow label={group} columnCount={finalColumn + 2} />}
              <LearnerRow
                learner={learner}
                number={offset + row + 1}
                periods={periods}
                onStudent={onStudent}
              />
            </Fragment>
          );
        })}
      </tbody>
    </Table>
  );
}

type RowProps = {
  learner: ClassRecordLearner;
  number: number;
  periods: number[];
  onStudent: Props['onStudent'];
};

function LearnerRow({ learner, number, periods, onStudent }: RowProps) {
  const { final_grade, final_remarks, final_descriptor } = learner;
  const marks = [
    learner.exit_type === 'dropped_out' && 'grade-table__dropped',
    isFailingGrade(final_grade) && 'grade-table__failed',
  ];
  return (
    <tr className={marks.filter(Boolean).join(' ') || undefined} data-learner={learner.id}>
      <th scope="row" className="student-column">
        <LearnerButton learner={learner} number={number} showExit onStudent={onStudent} />
      </th>
      {periods.map((period) =>
        figures.map((figure) => (
          <td key={`${period} ${figure}`}>{learner.period_summaries?.[period]?.[figure] ?? '—'}</td>
        )),
      )}
      <td>
        <strong className={`grade-mark ${gradeBandClass(final_grade)}`}>{final_grade ?? '—'}</strong>
      </td>
      <td>{final_remarks || final_descriptor || '—'}</td>
    </tr>
  );
}
