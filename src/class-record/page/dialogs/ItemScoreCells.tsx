/*
 * Renders the cells of one learner's row in the item dialog; the caller supplies the surrounding
 * row. Values and notes come from `useTypedLearner`, and changes go out through `setScore` or,
 * criterion by criterion, `setRubricPoints`. The component is memoized, so a row can skip
 * rendering while its props keep their identity.
 */
import { memo } from 'react';
import { GridCell } from '@/app/ui/grid/GridRow';
import { exitNote, hadLeftBefore } from '../../exits';
import { scoreValueOf } from '../../scores';
import type { ClassRecordLearner, GradeItem } from '../../types';
import { ScoreCell } from '../../views/ScoreCell';
import { scoreLock } from '../scoreLocks';
import { useTypedLearner } from '../typedScores';
import { type ClassRecordPageState, criterionField } from '../useClassRecord';
import { highestScoreFor, scorePercentage } from './scorePercentage';

type Props = Pick<ClassRecordPageState, 'typed' | 'setScore' | 'setRubricPoints' | 'openLearner'> & {
  learner: ClassRecordLearner;
  item: GradeItem;
  canEdit: boolean;
  /**
   * Must agree with the caller's header and column widths, or the cells after the name shift by
   * one column.
   */
  showsLrn: boolean;
};

/** One learner's score for one item, or the points for each of its criteria. */
export const ItemScoreCells = memo(function ItemScoreCells(props: Props) {
  const { item, canEdit, showsLrn, openLearner, setScore, setRubricPoints } = props;
  // Everything below reads this learner, not `props.learner`. Notes are keyed by the item id as a
  // string for a plain score, and by `criterionField` for the points of a criterion.
  const { learner, notes } = useTypedLearner(props.typed, props.learner);
  const { id, name, lrn } = learner;
  // An empty score is '' and not 0: with a highest score of 20, the rubric total reads '— / 20'
  // for the first and '0 / 20' for the second.
  const score = scoreValueOf(learner.scores?.[item.id]);
  const points = learner.rubric_scores?.[item.id];
  // Asked per learner, not read straight from the item. The cell's maximum, the rubric total and
  // the percentage share this value, so they cannot disagree.
  const highest = highestScoreFor(learner, item);
  const lock = scoreLock(canEdit, item, learner);
  const exit = exitNote(learner);
  const isPassed = hadLeftBefore(learner, item);
  return (
    <>
      <GridCell kind="name">
        <span className="grid-number item-scores__number" />
        <button
          type="button"
          className="record-link"
          data-cell="name"
          tabIndex={-1}
          onClick={() => openLearner(learner)}
        >
          {name}
          {exit && <small>{exit}</small>}
        </button>
      </GridCell>
      {showsLrn && <GridCell>{lrn}</GridCell>}
      {item.rubric_enabled ? (
        <>
          {item.rubric_criteria?.map((criterion) => (
            <ScoreCell
              key={criterion.id}
              column={criterion.id}
              value={scoreValueOf(points?.[criterion.id])}
              max={criterion.points}
              label={`${name}, ${criterion.criterion}`}
              lock={lock}
              isPassed={isPassed}
              note={notes.get(criterionField(item, criterion.id))}
              onChange={(_, counted, typing) => setRubricPoints(id, item, criterion.id, counted, typing)}
            />
          ))}
          <GridCell>
            {score === '' ? '—' : score} / {highest}
          </GridCell>
        </>
      ) : (
        <ScoreCell
          column="score"
          value={score}
          max={highest}
          label={`${name}, ${item.title}`}
          lock={lock}
          isPassed={isPassed}
          note={notes.get(String(item.id))}
          onChange={(_, counted, typing) => setScore(id, item.id, counted, typing)}
        />
      )}
      <GridCell pin="end">{scorePercentage(score, highest)}</GridCell>
    </>
  );
});
