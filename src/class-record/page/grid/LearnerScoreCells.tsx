/*
 * Draws the cells of one learner in the scores grid: the name, each component's scores and sums,
 * the initial grade and the term grade. The learner from the props first passes through
 * useTypedLearner, and all cells are drawn from what it returns, while refusals come from a store
 * shared by the rows. A typed score leaves through setScore; an item with a rubric has a button
 * that opens the rubric instead. The cells stand in a fragment without a row of their own, so
 * their order has to match the columns that the grid's head and widths are built from.
 */
import { Fragment, memo, useCallback } from 'react';
import type { Refusals } from '@/app/saving/useEdits';
import { useStored } from '@/app/store';
import { GridCell } from '@/app/ui/grid/GridRow';
import { learnerSortName } from '@/papers/learnerOrder';
import { hadLeftBefore } from '../../exits';
import { gradeBandClass, gradeDescriptor } from '../../gradeBands';
import { type CountedScore, type ScoreTyping, scoreValueOf, termGradeOf } from '../../scores';
import type { ClassRecordLearner, GradeItem } from '../../types';
import { LearnerButton } from '../../views/LearnerButton';
import { ScoreCell } from '../../views/ScoreCell';
import { highestScoreFor } from '../dialogs/scorePercentage';
import { assignmentGroupOf, isGroupWork, scoreLock } from '../scoreLocks';
import { type TypedScores, useTypedLearner } from '../typedScores';
import type { GridColumns } from './gridColumns';

/**
 * Each row gets the same stores and callbacks. The row is memoized, so a callback that is created
 * anew on each render of the parent would make all rows draw again.
 */
export type RowActions = {
  typed: TypedScores;
  refusals: Refusals;
  setScore: (learnerId: number, itemId: number, counted: CountedScore, typing: ScoreTyping) => void;
  openRubricScoring: (item: GradeItem, learnerId: number) => void;
  openLearner: (learner: ClassRecordLearner) => void;
  openGradePreview: (learner: ClassRecordLearner) => void;
};

type Props = RowActions & {
  learner: ClassRecordLearner;
  columns: GridColumns;
  term: number;
  periods: number[] | undefined;
  canEdit: boolean;
};

/** One learner's scores and grades. They are drawn again only when something in them has changed. */
export const LearnerScoreCells = memo(function LearnerScoreCells(props: Props) {
  const {
    columns,
    term,
    periods,
    canEdit,
    typed,
    setScore,
    openRubricScoring,
    openLearner,
    openGradePreview,
  } = props;
  // Scores, sums, grade and the learner handed to the preview all come from this one. Reading
  // props.learner further down could show two states of the same learner in one row.
  const { learner, notes } = useTypedLearner(typed, props.learner);
  const { id, scores, summary } = learner;
  // The whole map is taken and searched per item below. Its keys join learner and item, so learner
  // 12 and item 7 are found under 12:7; whoever writes a refusal has to build the key the same
  // way.
  const reasons = useStored(props.refusals, (all) => all);
  // One function serves all typed cells of the row. A cell knows its item only as the text in its
  // column prop, which is turned back into a number here. The function stays the same until
  // setScore or the learner's id changes, so it is no new prop on each render.
  const type = useCallback(
    (item: string, counted: CountedScore, typing: ScoreTyping) => setScore(id, Number(item), counted, typing),
    [setScore, id],
  );
  // Null stands for no grade yet: the last cell then shows a dash and offers no preview.
  const grade = termGradeOf(learner, term, periods);
  const name = learnerSortName(learner);
  return (
    <>
      <GridCell kind="name">
        <LearnerButton learner={learner} showExit onStudent={openLearner} />
      </GridCell>
      {columns.components.map(({ code, color, items }) => {
        // The sums are taken ready from the summary, never added up here. Where one is missing,
        // the total stays blank and the other two show a dash.
        const sums = summary?.components?.[code];
        return (
          <Fragment key={code}>
            {items.map((item) => {
              // An empty string means no score and is not the same as 0: a rubric button shows a
              // dash for the first and 0 for the second.
              const score = scoreValueOf(scores?.[item.id]);
              // The learner's own maximum goes before the item's. With an item of 20 points and 15
              // noted for this learner, the cell counts out of 15.
              const highest = highestScoreFor(learner, item);
              const refusal = reasons.get(`${id}:${item.id}`);
              // This comes before the lock is worked out, so a rubric can be opened from here even
              // when canEdit is false.
              if (item.rubric_enabled) {
                return (
                  <GridCell key={item.id}>
                    <button
                      type="button"
                      className="scores-grid__rubric"
                      data-cell={item.id}
                      tabIndex={-1}
                      title={
                        refusal ?? `Open ${isGroupWork(item) ? 'shared pair or group' : 'learner'} rubric`
                      }
                      aria-label={`Open ${rubricOwner(item, learner)} rubric for ${item.title}`}
                      aria-description={`${score === '' ? 'no score' : score} of ${highest}${refusal ? `, not saved: ${refusal}` : ''}`}
                      onClick={() => openRubricScoring(item, id)}
                    >
                      {score === '' ? '—' : score}
                      <small>{refusal ? 'not saved' : 'Rubric'}</small>
                    </button>
                  </GridCell>
                );
              }
              const lock = scoreLock(canEdit, item, learner);
              return (
                <ScoreCell
                  key={item.id}
                  column={String(item.id)}
                  value={score}
                  max={highest}
                  label={`${name}, ${item.title}`}
                  lock={lock}
                  isPassed={hadLeftBefore(learner, item)}
                  note={notes.get(String(item.id))}
                  refusal={refusal}
                  onChange={type}
                />
              );
            })}
            {(['score', 'percentage_score', 'weighted_score'] as const).map((sum) => (
              <GridCell
                key={sum}
                className={`scores-grid__sum scores-grid__sum--${color}`}
                data-cell={`${code} ${sum}`}
                tabIndex={-1}
              >
                {sums?.[sum] ?? (sum === 'score' ? '' : '—')}
              </GridCell>
            ))}
          </Fragment>
        );
      })}
      <GridCell className="scores-grid__initial" data-cell="initial" tabIndex={-1}>
        {summary?.initial_grade ?? '—'}
      </GridCell>
      <GridCell pin="end" className="scores-grid__grade">
        {grade === null ? (
          '—'
        ) : (
          <button
            type="button"
            className={`scores-grid__result ${gradeBandClass(grade)}`}
            data-cell="grade"
            tabIndex={-1}
            aria-label={`View ${name} Term ${term} grade ${grade}`}
            onClick={() => openGradePreview(learner)}
          >
            <strong>{grade}</strong>
            <small>{gradeDescriptor(grade)}</small>
          </button>
        )}
      </GridCell>
    </>
  );
});

/** Whose points a rubric holds. */
function rubricOwner(item: GradeItem, { id, name }: ClassRecordLearner): string {
  // The || also catches a group whose name is an empty string, not only a learner without a group;
  // both read as group.
  return isGroupWork(item) ? assignmentGroupOf(item, id)?.name || 'group' : name;
}
