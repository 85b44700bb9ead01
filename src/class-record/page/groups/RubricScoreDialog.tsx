/*
 * Opens the rubric of one learner and stores points criterion by criterion. The saved learner is
 * merged with what has been typed on the page, and that result feeds the total, the notes and the
 * fields. Each field keeps its raw text only while someone is in it and sends the counted reading
 * to the page, which does the saving. For group work the dialog also lists the members and says
 * whether the score is shared or the learner's own.
 */
import { useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import {
  type CountedScore,
  countedScore,
  isSlipDeleted,
  type ScoredLearner,
  type ScoreNote,
  type ScoreTyping,
  scoreValueOf,
} from '../../scores';
import type { ClassRecord, GradeItem, RubricCriterion } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import { SaveState } from '../SaveState';
import { assignmentGroupOf, isGroupWork, isSharedScore } from '../scoreLocks';
import { useTypedLearner } from '../typedScores';
import { type ClassRecordPageState, criterionField } from '../useClassRecord';
import { PointsField } from './PointsField';
import { halfScored, isHalfScored, membersIn } from './sharedScores';
import './groupScores.css';

type Props = { page: ClassRecordPageState; record: ClassRecord; item: GradeItem; learner: ScoredLearner };

/** Scores one learner by the rubric, and with it everybody who shares the score. */
export function RubricScoreDialog({ page, record, item, learner: saved }: Props) {
  // From here on, learner includes points that are typed but not yet saved, so the total and the
  // fields follow the typing.
  const { learner, notes } = useTypedLearner(page.typed, saved);
  // Belonging to a group and sharing its score are separate questions. A learner with an
  // individual score still has a group, and the section below then says so.
  const group = isGroupWork(item) ? assignmentGroupOf(item, learner.id) : undefined;
  const isShared = isSharedScore(item, learner);
  // An empty string means no score and appears as a dash. The comparison is with that string
  // because a score of 0 is a real one and must show as 0.
  const score = scoreValueOf(learner.scores?.[item.id]);
  // Points of an item that comes from attendance can't be typed here, even by someone who may edit
  // the record.
  const canEdit = Boolean(record.can_edit) && item.source_type !== 'attendance';
  return (
    <ClassRecordDialog
      eyebrow={isShared ? 'Shared assignment rubric' : 'Performance task rubric'}
      title={`${item.title} rubric`}
      onClose={page.closeDialog}
      footer={
        <>
          <SaveState
            saving={page.saving}
            saveButton={record.can_edit ? 'Save rubric now' : undefined}
            idle={canEdit ? 'Rubric points save automatically after you stop typing.' : undefined}
          />
          <Button onClick={page.closeDialog}>Close</Button>
          {record.can_edit && (
            <Button variant="primary" disabled={page.busy} onClick={() => void page.saveScores()}>
              {page.busy ? 'Saving…' : 'Save rubric now'}
            </Button>
          )}
        </>
      }
    >
      <div>
        <strong>{isShared ? group?.name : learner.name}</strong>
        <p>
          {canEdit && 'Enter points for each criterion. '}Total: {score === '' ? '—' : score} /{' '}
          {item.highest_possible_score}
        </p>
        {isHalfScored(learner, item) && <p className="group-scores__names">{halfScored}</p>}
      </div>
      {group && (
        <section className="group-scores__card" aria-label={`${group.name} learners`}>
          <h3>{group.name}</h3>
          <p>
            {isShared
              ? `This rubric score is shared. ${canEdit ? 'Changes apply' : 'It applies'} to every learner listed below.`
              : `${canEdit ? 'Editing ' : ''}${learner.name}’s individual rubric. This learner belongs to the group below.`}
          </p>
          <p className="group-scores__names">
            {membersIn(record, item, group)
              .map(({ name }) => name)
              .join(' · ')}
          </p>
        </section>
      )}
      <div className="rubric-points">
        {item.rubric_criteria?.map((criterion) => (
          <CriterionPoints
            key={criterion.id}
            criterion={criterion}
            name={`${learner.name} ${criterion.criterion}`}
            value={scoreValueOf(learner.rubric_scores?.[item.id]?.[criterion.id])}
            note={notes.get(criterionField(item, criterion.id))}
            disabled={!canEdit}
            onChange={(counted, typing) =>
              page.setRubricPoints(learner.id, item, criterion.id, counted, typing)
            }
          />
        ))}
      </div>
    </ClassRecordDialog>
  );
}

/**
 * The value is the stored or pending number, or an empty string if there is none. The typing ref
 * goes along with each change, so the page can tell which stay in a field the change belongs to.
 */
type CriterionProps = {
  criterion: RubricCriterion;
  name: string;
  value: number | '';
  note: ScoreNote | undefined;
  disabled: boolean;
  onChange: (counted: CountedScore, typing: ScoreTyping) => void;
};

function CriterionPoints({ criterion, name, value, note, disabled, onChange }: CriterionProps) {
  const { criterion: title, description, points: max } = criterion;
  // Null means that nobody is typing and the value is shown. An empty string is different: the
  // field was just emptied and has to stay so, which is why the fallback below is ?? and not ||.
  const [text, setText] = useState<string | null>(null);
  // Carried from one keystroke to the next for isSlipDeleted, and cleared on leaving so that
  // nothing from this stay affects the next.
  const slip = useRef('');
  const typing: ScoreTyping = useRef(null);

  // The field keeps exactly what was typed, even an unfinished “7.”, while the page gets only what
  // countedScore makes of it under the criterion's maximum.
  function type(typed: string) {
    setText(typed);
    const counted = countedScore(typed, max);
    // When the keystroke merely deletes a slip, an empty result is sent in place of the counted
    // one. The field still shows the text as typed.
    onChange(isSlipDeleted(typed, counted.score, slip) ? {} : counted, typing);
  }

  // Ends the stay in the field: the stored value takes the place of the raw text, and the next
  // typing starts with fresh refs.
  function leave() {
    setText(null);
    slip.current = '';
    typing.current = null;
  }

  return (
    <PointsField
      name={name}
      label={
        <>
          {title} <small>/ {max}</small>
        </>
      }
      hint={description || 'No additional description'}
      error={note?.full}
      value={text ?? value}
      disabled={disabled}
      onType={type}
      onLeave={leave}
    />
  );
}
