/*
 * Makes a learner's photo, sortable name and optional second line into one button.
 */
import { NameButton } from '@/app/ui/NameButton';
import { PersonIdentityCell } from '@/directory/PersonIdentityCell';
import { learnerSortName } from '@/papers/learnerOrder';
import type { RangeLearner } from '../api';

type Props = { learner: RangeLearner; meta?: string | null; onOpen: () => void };

/**
 * The photo counts as ready unless the flag is exactly false, so a missing flag counts as ready.
 */
export function LearnerLink({ learner, meta, onOpen }: Props) {
  return (
    <NameButton onClick={onOpen}>
      <PersonIdentityCell
        learnerId={learner.id}
        ready={learner.profile_photo_ready !== false}
        name={learnerSortName(learner)}
        meta={meta ?? ''}
      />
    </NameButton>
  );
}
