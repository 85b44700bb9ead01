import { dateLabel } from '@/app/dates/calendarDates';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { NameButton } from '@/app/ui/NameButton';
import { learnerSortName } from '@/papers/learnerOrder';
import { broughtScoresNote } from '../scores';
import type { ClassRecordLearner } from '../types';
import './LearnerButton.css';

type Props = {
  learner: ClassRecordLearner;
  /** Says when a learner who left was last in class. */
  showExit?: boolean;
  onStudent: (learner: ClassRecordLearner) => void;
};

/** The learner in the name column of the class record's grids. */
export function LearnerButton({ learner, showExit = false, onStudent }: Props) {
  const name = learnerSortName(learner);
  const brought = broughtScoresNote(learner);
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
        {showExit && learner.exit_type === 'dropped_out' && (
          <small className="learner-button__exit">
            Dropped out · {dateLabel(learner.attendance_end_date)}
          </small>
        )}
      </span>
    </NameButton>
  );
}
