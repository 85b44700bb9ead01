/*
 * Draws a learner's photo, name, sex and LRN as one button that reports the learner to onStudent.
 * Notes on brought scores and on leaving are added beneath when there is something to say.
 */
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { NameButton } from '@/app/ui/NameButton';
import { learnerSortName } from '@/papers/learnerOrder';
import { exitNote } from '../exits';
import { broughtScoresNote } from '../scores';
import type { ClassRecordLearner } from '../types';
import './LearnerButton.css';

type Props = {
  learner: ClassRecordLearner;
  /** Says how a learner has left, and when. */
  showExit?: boolean;
  onStudent: (learner: ClassRecordLearner) => void;
};

/** The learner in the name column of the class record's grids. */
export function LearnerButton({ learner, showExit = false, onStudent }: Props) {
  // The same sort name labels the photo and heads the text. A photo counts as ready unless the
  // learner's flag is exactly false, so a missing flag does too.
  const name = learnerSortName(learner);
  const brought = broughtScoresNote(learner);
  // Without showExit this is false and the line is not drawn, even for a learner who has left.
  const exit = showExit && exitNote(learner);
  return (
    <NameButton className="learner-button" data-cell="name" tabIndex={-1} onClick={() => onStudent(learner)}>
      <span className="grid-number learner-button__number" />
      <LearnerPhoto studentId={learner.id} ready={learner.profile_photo_ready !== false} name={name} />
      <span className="learner-button__text">
        <strong>{name}</strong>
        <small>
          {learner.sex} · {learner.lrn}
        </small>
        {brought && <small>{brought}</small>}
        {exit && <small className="learner-button__exit">{exit}</small>}
      </span>
    </NameButton>
  );
}
