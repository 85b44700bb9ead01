/*
 * Asks for confirmation and an optional note before a learner's measurement is approved or
 * declined, then sends the decision together with the scope. SaveDialog holds the form and is
 * given the request as save; the outcome goes to onReviewed or onRefused. The one decision steers
 * the wording, the danger look and the request, so these can't disagree.
 */
import { ShieldCheck } from 'lucide-react';
import type { RequestScope } from '@/app/http/apiClient';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { reviewMeasurement } from '../api';
import type { HealthMeasurement } from '../records';
import { formatHealthDate } from '../texts';

/**
 * The decision goes into the request as written here, so these two words can't be renamed for
 * display.
 */
export type Review = { record: HealthMeasurement; decision: 'approve' | 'reject' };

type Props = {
  review: Review;
  scope: RequestScope;
  onClose: () => void;
  onReviewed: () => void;
  /**
   * The failure is unknown, so the caller has to narrow it before reading anything from it.
   */
  onRefused: (failure: unknown) => void;
};

/**
 * The blank form. A note left like this, or with nothing but spaces, is trimmed to '' and sent as
 * null.
 */
const noNotes = { review_notes: '' };

/** Confirms what becomes of a learner's own measurement. */
export function ReviewDialog({ review, scope, onClose, onReviewed, onRefused }: Props) {
  const { record, decision } = review;
  // keepAs joins the decision and the id, as in 'approve measurement 8', so approving and
  // declining the same record use different keys.
  const approves = decision === 'approve';
  return (
    <SaveDialog
      size="sm"
      eyebrow="Health submission review"
      title={approves ? 'Approve measurement' : 'Decline measurement'}
      submitLabel={approves ? 'Approve submission' : 'Decline submission'}
      danger={!approves}
      keepAs={`${decision} measurement ${record.id}`}
      record={noNotes}
      fallback="The health revision could not be reviewed."
      save={({ review_notes }) =>
        reviewMeasurement(record, { ...scope, decision, review_notes: review_notes.trim() || null })
      }
      onSaved={onReviewed}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field) => (
        <>
          <Notice icon={ShieldCheck}>
            Confirm the {approves ? 'approval' : 'decline decision'} for the{' '}
            {formatHealthDate(record.measurement_date)} learner measurement.
          </Notice>
          <TextAreaField
            label="Review note (optional)"
            maxLength={1000}
            rows={4}
            placeholder="Add guidance or the reason for this decision"
            {...field('review_notes')}
          />
        </>
      )}
    </SaveDialog>
  );
}
