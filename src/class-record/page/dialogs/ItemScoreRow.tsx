/*
 * Draws one learner's table row for an item, with one score field or one field per rubric
 * criterion. Which field is open is decided outside the row: `activeField` comes in, and
 * `activate` and `deactivate` report the learner and field back. Typed values go to `setScore` or
 * `setRubricPoints`.
 */
import { memo } from 'react';
import { type Score, scoreValueOf } from '../../scores';
import type { ClassRecordLearner, GradeItem } from '../../types';
import { ScoreCell } from '../../views/ScoreCell';
import { canEditScore, scoreLockReason } from '../scoreLocks';
import type { ClassRecordPageState } from '../useClassRecord';
import { scorePercentage } from './scorePercentage';

type Props = Pick<ClassRecordPageState, 'setScore' | 'setRubricPoints' | 'openLearner'> & {
  learner: ClassRecordLearner;
  /**
   * Counted from zero; the row shows it plus one, so position 0 reads 1.
   */
  position: number;
  item: GradeItem;
  canEdit: boolean;
  /** The field that is open: `scoreField`, or the id of a criterion. */
  activeField: string | null;
  activate: (learnerId: number, field: string) => void;
  deactivate: (learnerId: number, field: string) => void;
};

/**
 * Shares one set of keys with the criterion ids in `activeField`, so the owner can open a plain
 * score field by this name.
 */
export const scoreField = 'score';

/** One learner's score for one item, or the points for each of its criteria. */
export const ItemScoreRow = memo(function ItemScoreRow(props: Props) {
  const { learner, position, item, canEdit, activeField, openLearner, activate, deactivate } = props;
  const score = scoreValueOf(learner.scores?.[item.id]);
  const points = learner.rubric_scores?.[item.id];

  // Builds a cell for either kind of field. The key does double duty: React tells the cells apart
  // by it, and it is compared with `activeField` to open the right one, so the same string must go
  // to `activate` and `deactivate`.
  const field = (key: string, label: string, value: Score, max: number, onChange: (value: Score) => void) => (
    <td key={key}>
      <ScoreCell
        value={value}
        max={max}
        editable={canEditScore(canEdit, item, learner.id)}
        active={activeField === key}
        ariaLabel={`${learner.name}, ${label}`}
        lockedTitle={scoreLockReason(canEdit, item, learner.id)}
        onActivate={() => activate(learner.id, key)}
        onDeactivate={() => deactivate(learner.id, key)}
        onChange={onChange}
      />
    </td>
  );

  // For a rubric item the total is plain text and the criteria are the fields to fill in. An empty
  // total shows as a dash, while a total of 0 shows as 0.
  return (
    <tr>
      <td>{position + 1}</td>
      <td>
        <button type="button" className="record-link" onClick={() => openLearner(learner)}>
          {learner.name}
        </button>
      </td>
      <td className="item-scores__lrn">{learner.lrn}</td>
      {item.rubric_enabled ? (
        <>
          {item.rubric_criteria?.map(({ id, criterion, points: most }) =>
            field(id, criterion, scoreValueOf(points?.[id]), most, (value) =>
              props.setRubricPoints(learner.id, item, id, value),
            ),
          )}
          <td>
            {score === '' ? '—' : score} / {item.highest_possible_score}
          </td>
        </>
      ) : (
        field(scoreField, item.title, score, item.highest_possible_score, (value) =>
          props.setScore(learner.id, item.id, value),
        )
      )}
      <td>{scorePercentage(score, item.highest_possible_score)}</td>
    </tr>
  );
});
