/*
 * Shows how much of a profile is filled in, as a ring, a count and a list of what is missing. The
 * percentage drawn from the fields decides a state, and that state picks the styling, the wording
 * and whether an edit action is offered. A complete profile gets no action, even with a path.
 */
import { CircleCheck, PencilLine } from 'lucide-react';
import { Link } from 'react-router';
import { Button } from './Button';
import { type CompletionField, completionSummary } from './completion';
import { ProgressRing } from './ProgressRing';
import './ProfileCompletionCard.css';

type Props = {
  fields: readonly CompletionField[];
  /**
   * Without a path no action is drawn, even if onEdit is given.
   */
  editPath?: string;
  onEdit?: (editPath: string) => void;
  compact?: boolean;
};

/**
 * Only exactly 100 is complete: 99 and 75 give "almost", 74 gives "attention".
 */
function completionState(percentage: number) {
  if (percentage === 100) return 'complete';
  return percentage >= 75 ? 'almost' : 'attention';
}

/**
 * A handler takes precedence over the link and is given the path, so the caller decides how to
 * open the editor.
 */
function EditAction({ editPath, onEdit }: { editPath: string; onEdit?: (editPath: string) => void }) {
  if (onEdit) {
    return (
      <Button icon={PencilLine} onClick={() => onEdit(editPath)}>
        Complete profile
      </Button>
    );
  }
  return (
    <Link className="button button--secondary" to={editPath}>
      <PencilLine size={17} aria-hidden />
      Complete profile
    </Link>
  );
}

export function ProfileCompletionCard({ fields, editPath = '', onEdit, compact = false }: Props) {
  const { completed, total, missing, percentage } = completionSummary(fields);
  const state = completionState(percentage);
  const complete = state === 'complete';
  return (
    <section
      className={`profile-completion profile-completion--${state} ${compact ? 'profile-completion--compact' : ''}`.trim()}
      aria-label={`Profile ${percentage}% complete`}
    >
      <ProgressRing value={percentage}>
        <strong>{percentage}%</strong>
      </ProgressRing>
      <div className="profile-completion__text">
        <p className="eyebrow">Profile completion</p>
        <strong>{complete ? 'Profile complete' : `${completed} of ${total} core details complete`}</strong>
        {complete ? (
          <p>
            <CircleCheck size={16} aria-hidden /> All core profile details are recorded.
          </p>
        ) : (
          <p>Missing: {missing.map((field) => field.label).join(', ')}</p>
        )}
      </div>
      {editPath && !complete && <EditAction editPath={editPath} onEdit={onEdit} />}
    </section>
  );
}
