/*
 * Draws one learner as a table row with a numbered name, the scores and sums of each component,
 * the initial grade and the term grade. Which score field is open is not kept here: the parent
 * passes it as activeItem, and the cells ask for a change through activate and deactivate. A score
 * that is typed goes out through setScore, while a rubric that may be edited is opened through
 * openItem. The grade and the sums come from the learner as given, so they change only when the
 * parent passes a new one.
 */
import { Fragment, memo } from 'react';
import { learnerSortName } from '@/papers/learnerOrder';
import { gradeBandClass, gradeDescriptor, isFailingGrade } from '../../gradeBands';
import { type Score, scoreValueOf, termGradeOf } from '../../scores';
import type { ClassRecordLearner, GradeItem } from '../../types';
import { LearnerButton } from '../../views/LearnerButton';
import { ScoreCell } from '../../views/ScoreCell';
import { canEditScore, scoreLockReason } from '../scoreLocks';
import type { GridColumns } from './gridColumns';

/**
 * The callbacks are told the learner in their arguments, so a parent can give the same functions
 * to all rows. That is what lets memo skip the rows in which nothing has changed.
 */
export type RowActions = {
  setScore: (learnerId: number, itemId: number, score: Score) => void;
  openItem: (item: GradeItem, learnerId: number) => void;
  openLearner: (learner: ClassRecordLearner) => void;
  openGradePreview: (learner: ClassRecordLearner) => void;
  /** Opens and closes the field of one score of the grid. */
  activate: (learnerId: number, itemId: number) => void;
  deactivate: (learnerId: number, itemId: number) => void;
};

type Props = RowActions & {
  learner: ClassRecordLearner;
  /**
   * Counted from 0; the learner at position 0 is shown as number 1. A learner who moves up or down
   * in the list is therefore drawn again.
   */
  position: number;
  columns: GridColumns;
  term: number;
  periods: number[] | undefined;
  canEdit: boolean;
  /** The item whose field is open in this row. */
  activeItem: number | null;
};

/** One learner's scores and grades. It renders again only when something in it has changed. */
export const LearnerScoreRow = memo(function LearnerScoreRow(props: Props) {
  const { learner, position, columns, term, periods, openLearner, openGradePreview } = props;
  const { summary } = learner;
  const grade = termGradeOf(learner, term, periods);
  const name = learnerSortName(learner);
  // Each entry is a class name or false. The false ones are dropped before joining, and a row with
  // neither mark gets no class attribute at all instead of an empty one.
  const marks = [
    learner.exit_type === 'dropped_out' && 'scores-grid__dropped',
    isFailingGrade(grade) && 'scores-grid__failing',
  ];
  return (
    <tr className={marks.filter(Boolean).join(' ') || undefined} data-learner={learner.id}>
      <th scope="row" className="student-column">
        <LearnerButton learner={learner} number={position + 1} showExit onStudent={openLearner} />
      </th>
      {columns.components.map(({ code, color, items }) => {
        // A component without sums leaves its total blank and shows a dash for the percentage and
        // weighted scores.
        const sums = summary?.components?.[code];
        return (
          <Fragment key={code}>
            {items.map((item) => (
              <td key={item.id}>
                <ItemScore {...props} item={item} name={name} />
              </td>
            ))}
            <td className={`scores-grid__sum scores-grid__sum--${color}`}>{sums?.score}</td>
            <td className={`scores-grid__sum scores-grid__sum--${color}`}>{sums?.percentage_score ?? '—'}</td>
            <td className={`scores-grid__sum scores-grid__sum--${color}`}>{sums?.weighted_score ?? '—'}</td>
          </Fragment>
        );
      })}
      <td className="scores-grid__initial">{summary?.initial_grade ?? '—'}</td>
      <td>
        {grade === null ? (
          '—'
        ) : (
          <button
            type="button"
            className={`scores-grid__grade ${gradeBandClass(grade)}`}
            aria-label={`View ${name} Term ${term} grade ${grade}`}
            onClick={() => openGradePreview(learner)}
          >
            <strong>{grade}</strong>
            <small>{gradeDescriptor(grade)}</small>
          </button>
        )}
      </td>
    </tr>
  );
});

/**
 * Chooses between the rubric button and the score field. The cell itself reports only a value, so
 * the learner's and the item's ids are added here before the parent is called.
 */
function ItemScore(props: Props & { item: GradeItem; name: string }) {
  const { item, learner, name, canEdit, activeItem, setScore, openItem, activate, deactivate } = props;
  const score = scoreValueOf(learner.scores?.[item.id]);
  // The reason for a lock is asked for below with the same three arguments; change them together,
  // or a cell may be locked with a reason that does not fit.
  const editable = canEditScore(canEdit, item, learner.id);
  // A rubric item that may not be edited falls through to the plain cell, which shows its score,
  // is not editable and carries the reason as its title.
  if (item.rubric_enabled && editable) {
    return (
      <button
        type="button"
        className="score-cell scores-grid__rubric"
        title="Open learner rubric"
        aria-label={`Open ${learner.name} rubric for ${item.title}`}
        onClick={() => openItem(item, learner.id)}
      >
        {score === '' ? '—' : score}
        <small>Rubric</small>
      </button>
    );
  }
  // At most one field in the row is active, as activeItem holds a single id; with null it equals
  // no item's id and all fields are closed.
  return (
    <ScoreCell
      value={score}
      max={item.highest_possible_score}
      editable={editable}
      active={activeItem === item.id}
      ariaLabel={`${name}, ${item.title}`}
      lockedTitle={scoreLockReason(canEdit, item, learner.id)}
      onActivate={() => activate(learner.id, item.id)}
      onDeactivate={() => deactivate(learner.id, item.id)}
      onChange={(value) => setScore(learner.id, item.id, value)}
    />
  );
}
