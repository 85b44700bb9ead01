import { learnerSortName } from '@/class-record/learnerOrder';
import { PersonIdentityCell } from '@/directory/PersonIdentityCell';
import type { RangeLearner } from '../api';
import './LearnerLink.css';

type Props = { learner: RangeLearner; meta?: string | null; onOpen: () => void };

export function LearnerLink({ learner, meta, onOpen }: Props) {
  return (
    <button type="button" className="learner-link" onClick={onOpen}>
      <PersonIdentityCell
        learnerId={learner.id}
        ready={learner.profile_photo_ready !== false}
        name={learnerSortName(learner)}
        meta={meta ?? ''}
      />
    </button>
  );
}
