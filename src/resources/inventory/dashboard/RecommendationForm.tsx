/*
 * Asks for one reason and records it for a group of learners in a single request. The dialog
 * handles the draft and the saving, while the page above owns the learners and the last reason
 * used.
 */
import { counted } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { type RecommendationReply, recommendSupport } from '../api';

type Props = {
  studentIds: readonly number[];
  reason: string;
  /** The reason is kept for the next one. */
  onReason: (reason: string) => void;
  onSaved: (reply: RecommendationReply) => void;
  onClose: () => void;
};

/**
 * The key under keepAs is built from the ids: learners 2 and 5 give "recommendation for learners
 * 2,5". Another selection, or the same one in another order, therefore has another key.
 */
export function RecommendationForm({ studentIds, reason, onReason, onSaved, onClose }: Props) {
  return (
    <SaveDialog
      size="lg"
      eyebrow="Learner accountability"
      title={`Recommend ${counted(studentIds.length, 'learner')} as one action`}
      submitLabel="Record grouped recommendation"
      busyLabel="Recording…"
      fallback="The anecdotal recommendation could not be recorded."
      keepAs={`recommendation for learners ${studentIds}`}
      record={{ reason }}
      save={(draft) => {
        // Handed up before the request is made, so the wording outlasts a failed save too.
        onReason(draft.reason);
        // The ids are copied because the prop is a read-only array.
        return recommendSupport({ student_ids: [...studentIds], reason: draft.reason });
      }}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <div className="form-grid__wide">
            <Notice>
              One action applies the same reason to every selected learner while preserving an individual
              learner-support record for proper routing and history.
            </Notice>
          </div>
          <TextAreaField
            label="Shared recommendation reason"
            required
            rows={5}
            className="form-grid__wide"
            {...field('reason')}
          />
        </>
      )}
    </SaveDialog>
  );
}
