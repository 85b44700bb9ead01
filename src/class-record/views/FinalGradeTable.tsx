import { Fragment, memo, useState } from 'react';
import { Table } from '@/app/ui/Table';
import { gradeBandClass, isFailingGrade } from '../gradeBands';
import { periodsOf, weightsIn } from '../gradingPeriods';
import { sexGroupHeaderAt } from '../learnerOrder';
import { SexGroupRow } from '../SexGroupRow';
import { type GuideCell, scoreGuideCellClasses, scoreGuideHandlers } from '../scoreGuide';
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
  const [hovered, setHovered] = useState<GuideCell | null>(null);
  const periods = periodsOf(record);
  const finalColumn = 4 * periods.length + 1;
  const headClass = (column: number) =>
    hovered?.columnIndex === column ? 'tvr-hover-column-header' : undefined;

  return (
    <Table className="grade-table" style={{ minWidth: Math.max(1100, 400 + periods.length * 4 * 92) }}>
      <thead>
        <tr>
          <th rowSpan={2}>Learners’ names</th>
          {periods.map((period) => (
            <th key={period} colSpan={4} className="grade-table__period">
              T{period}
            </th>
          ))}
          <th rowSpan={2} className={headClass(finalColumn)}>
            Final grade
          </th>
          <th rowSpan={2}>Remarks</th>
        </tr>
        <tr>
          {periods.map((period, index) => (
            <Fragment key={period}>
              {components.map(({ code, label }, place) => (
                <th key={code} className={headClass(4 * index + 1 + place)}>
                  {label} <small>{weightsIn(record, period)[code] ?? '—'}%</small>
                </th>
              ))}
              <th className={headClass(4 * index + 4)}>Initial</th>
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
              <FinalGradeRow
                learner={learner}
                row={row}
                number={offset + row + 1}
                periods={periods}
                // The guide never reaches below the hovered row.
                hovered={hovered && row <= hovered.rowIndex ? hovered : null}
                setHovered={setHovered}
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
  row: number;
  number: number;
  periods: number[];
  hovered: GuideCell | null;
  setHovered: (cell: GuideCell | null) => void;
  onStudent: Props['onStudent'];
};

const FinalGradeRow = memo(function FinalGradeRow(props: RowProps) {
  const { learner, row, number, periods, hovered, setHovered, onStudent } = props;
  const { final_grade, final_remarks, final_descriptor } = learner;
  const cell = (column: number, classes = '') => ({
    className: scoreGuideCellClasses(classes, hovered, row, column),
    ...scoreGuideHandlers(setHovered, row, column),
  });
  const marks = [
    learner.exit_type === 'dropped_out' && 'grade-table__dropped',
    isFailingGrade(final_grade) && 'grade-table__failed',
  ];

  return (
    <tr className={marks.filter(Boolean).join(' ') || undefined}>
      <th scope="row" className={scoreGuideCellClasses('student-column', hovered, row, 0)}>
        <LearnerButton learner={learner} number={number} showExit onStudent={onStudent} />
      </th>
      {periods.map((period, index) =>
        figures.map((figure, place) => (
          <td key={`${period} ${figure}`} {...cell(4 * index + 1 + place)}>
            {learner.period_summaries?.[period]?.[figure] ?? '—'}
          </td>
        )),
      )}
      <td {...cell(4 * periods.length + 1)}>
        <strong className={`grade-mark ${gradeBandClass(final_grade)}`}>{final_grade ?? '—'}</strong>
      </td>
      <td>{final_remarks || final_descriptor || '—'}</td>
    </tr>
  );
});
