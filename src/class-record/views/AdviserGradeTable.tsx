/*
 * Builds a grid with one row per learner: a name button, one cell per grading period, the final
 * grade and a status. The periods come from the record and set the column widths, the head cells
 * and the cells of each row, so the three stay in step only while they all map over the same list.
 * LearnerRows walks the learners and calls the function given as its child for each one's cells.
 * Pressing a name hands that learner to onStudent.
 */
import { Grid } from '@/app/ui/grid/Grid';
import { GridCell, GridRow } from '@/app/ui/grid/GridRow';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { gradeBandClass, isFailingGrade } from '../gradeBands';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, ClassRecordLearner } from '../types';
import { LearnerButton } from './LearnerButton';
import { LearnerRows, type ListedLearners } from './LearnerRows';
import { isFinalFor } from './shownGrades';
import './gradeTables.css';

type Props = {
  record: ClassRecord;
  learners: ListedLearners;
  onStudent: (learner: ClassRecordLearner) => void;
};

/** The finalized grades of the section, for its adviser. */
export function AdviserGradeTable({ record, learners, onStudent }: Props) {
  // On a phone the name and grade columns shrink. With three periods the widths add up to 9 + 3 ×
  // 2.75 + 3.75 + 7 = 28, against 18 + 3 × 5 + 5 + 7 = 45 elsewhere.
  const narrow = useMediaQuery('phone');
  const periods = periodsOf(record);
  return (
    <Grid
      label="Finalized grades"
      isEmpty={learners.inOrder.length === 0}
      className="grade-grid"
      columns={[
        { width: narrow ? 9 : 18, grows: true },
        ...periods.map(() => ({ width: narrow ? 2.75 : 5 })),
        { width: narrow ? 3.75 : 5 },
        { width: 7 },
      ]}
      head={
        <GridRow>
          <GridCell kind="head" pin="start">
            Learner
          </GridCell>
          {periods.map((period) => (
            <GridCell key={period} kind="head">
              Term {period}
            </GridCell>
          ))}
          <GridCell kind="head" pin="end">
            Final grade
          </GridCell>
          <GridCell kind="head">Status</GridCell>
        </GridRow>
      }
    >
      <LearnerRows
        learners={learners}
        rowClass={({ final_grade }) => (isFailingGrade(final_grade) ? 'learner-row--failing' : '')}
      >
        {(learner) => {
          // A period that is not final for this learner leaves its cell blank, because React draws
          // nothing for false. The status needs a final grade that is neither null nor undefined,
          // so a grade of 0 still shows one; an empty remark gives way to the descriptor.
          const { final_grade, final_remarks, final_descriptor } = learner;
          return (
            <>
              <GridCell kind="name">
                <LearnerButton learner={learner} onStudent={onStudent} />
              </GridCell>
              {periods.map((period) => (
                <GridCell key={period} data-cell={period} tabIndex={-1}>
                  {isFinalFor(learner, record, period) && learner.term_grades?.[period]}
                </GridCell>
              ))}
              <GridCell pin="end">
                <strong className={`grade-mark ${gradeBandClass(final_grade)}`}>{final_grade}</strong>
              </GridCell>
              <GridCell data-cell="status" tabIndex={-1}>
                {(final_grade ?? null) !== null && (final_remarks || final_descriptor)}
              </GridCell>
            </>
          );
        }}
      </LearnerRows>
    </Grid>
  );
}
