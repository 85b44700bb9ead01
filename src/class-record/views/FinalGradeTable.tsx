/*
 * Draws a wide grid in which each period takes four columns, followed by the final grade and the
 * remarks. The list of figures drives both the column widths and the cells of each row, while
 * FinalGradeHead writes the matching headings from the component list plus one for the initial
 * grade. The periods are worked out once and passed to the head, so head and rows agree. Values
 * are shown as they stand in the learner's summaries, with no check whether a period is final, and
 * a dash marks what is missing.
 */
import { Fragment } from 'react';
import { Grid } from '@/app/ui/grid/Grid';
import { GridCell, GridRow } from '@/app/ui/grid/GridRow';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { hasLeftSchool } from '../exits';
import { gradeBandClass, isFailingGrade } from '../gradeBands';
import { periodsOf, weightsIn } from '../gradingPeriods';
import { scoreGuideEvents } from '../scoreGuide';
import type { ClassRecord, ClassRecordLearner, PeriodSummary } from '../types';
import { LearnerButton } from './LearnerButton';
import { LearnerRows, type ListedLearners } from './LearnerRows';
import './gradeTables.css';

type Props = {
  record: ClassRecord;
  learners: ListedLearners;
  onStudent: (learner: ClassRecordLearner) => void;
};

/**
 * The order must match the first three entries of the figures below, since headings and values are
 * paired by position alone. The codes stay literal types through "as const", so they can serve as
 * keys into the weights of a period.
 */
const components = [
  { code: 'written_work', label: 'WW' },
  { code: 'performance_task', label: 'PT' },
  { code: 'quarterly_exam', label: 'ST/TE' },
] as const;

/**
 * Four entries, the same number as the column span and the factor 4 in the head. Adding a figure
 * here means changing those as well, or the headings slide away from their values.
 */
const figures: (keyof PeriodSummary)[] = [
  'written_work_ws',
  'performance_task_ws',
  'quarterly_exam_ws',
  'initial_grade',
];

/** Every term's weighted scores and the final grade, for the teacher. */
export function FinalGradeTable({ record, learners, onStudent }: Props) {
  const narrow = useMediaQuery('phone');
  const periods = periodsOf(record);
  // One width per figure and period: three periods give 12 columns, and with the name, final grade
  // and remarks the grid has 15.
  const ofPeriods = periods.flatMap(() => figures.map(() => ({ width: 4.5 })));
  return (
    <Grid
      label="Final grades"
      isEmpty={learners.inOrder.length === 0}
      className="grade-grid"
      columns={[{ width: narrow ? 9 : 18, grows: true }, ...ofPeriods, { width: 5 }, { width: 7 }]}
      {...scoreGuideEvents}
      head={<FinalGradeHead record={record} periods={periods} />}
    >
      <LearnerRows
        learners={learners}
        rowClass={(learner) =>
          [
            hasLeftSchool(learner) && 'learner-row--left',
            isFailingGrade(learner.final_grade) && 'learner-row--failing',
          ]
            .filter(Boolean)
            .join(' ')
        }
      >
        {(learner) => {
          // A missing summary, period or figure ends in a dash, but a score of 0 is kept because
          // ?? only replaces null and undefined. The remarks use || instead, so an empty text
          // falls through to the descriptor and then to the dash.
          const { period_summaries, final_grade, final_remarks, final_descriptor } = learner;
          return (
            <>
              <GridCell kind="name">
                <LearnerButton learner={learner} showExit onStudent={onStudent} />
              </GridCell>
              {periods.map((period) =>
                figures.map((figure) => (
                  <GridCell key={`${period} ${figure}`} data-cell={`${period} ${figure}`} tabIndex={-1}>
                    {period_summaries?.[period]?.[figure] ?? '—'}
                  </GridCell>
                )),
              )}
              <GridCell pin="end">
                <strong className={`grade-mark ${gradeBandClass(final_grade)}`}>{final_grade ?? '—'}</strong>
              </GridCell>
              <GridCell data-cell="remarks" tabIndex={-1}>
                {final_remarks || final_descriptor || '—'}
              </GridCell>
            </>
          );
        }}
      </LearnerRows>
    </Grid>
  );
}

/**
 * Two head rows: the upper one names each period across four columns, the lower one names the
 * figures with their weights. Column numbers count from the name column as 0, so the second period
 * (index 1) has 5, 6 and 7 for its components and 8 for the initial grade. With three periods the
 * final grade is column 4 × 3 + 1 = 13.
 */
function FinalGradeHead({ record, periods }: { record: ClassRecord; periods: number[] }) {
  return (
    <>
      <GridRow className="grade-grid__periods">
        <GridCell kind="head" pin="start" />
        {periods.map((period) => (
          <GridCell
            key={period}
            kind="head"
            aria-colspan={4}
            style={{ gridColumn: 'span 4' }}
            className="grade-grid__period"
          >
            <span>T{period}</span>
          </GridCell>
        ))}
        <GridCell kind="head" pin="end" />
        <GridCell kind="head" />
      </GridRow>
      <GridRow>
        <GridCell kind="head" pin="start">
          Learners’ names
        </GridCell>
        {periods.map((period, index) => (
          <Fragment key={period}>
            {components.map(({ code, label }, place) => (
              <GridCell key={code} kind="head" data-column={4 * index + 1 + place}>
                <span>
                  {label} <small>{weightsIn(record, period)[code] ?? '—'}%</small>
                </span>
              </GridCell>
            ))}
            <GridCell kind="head" data-column={4 * index + 4}>
              Initial
            </GridCell>
          </Fragment>
        ))}
        <GridCell kind="head" pin="end" data-column={4 * periods.length + 1}>
          Final grade
        </GridCell>
        <GridCell kind="head">Remarks</GridCell>
      </GridRow>
    </>
  );
}
