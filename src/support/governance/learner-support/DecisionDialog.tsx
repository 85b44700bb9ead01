/*
 * Collects the reason for a decision on one learner's recommendation and sends it to the server.
 * The button pressed on the card sets the decision that the draft starts with, and the user may
 * still change it here. On saving, the draft goes out with the recommendation as it was displayed,
 * and rereadAfter ties that request to the page's reload. The same onClose serves a finished save
 * and a dismissal.
 */
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { rereadAfter } from '../rereadAfter';
import { recordRecommendationDecision, type SupportDecision } from './api';
import type { DecisionStatus, SupportRecommendation } from './records';

/**
 * The whole recommendation travels with the choice, not just its key, because it is sent back as
 * the snapshot that was decided on.
 */
export type Deciding = {
  learner: number;
  recommendation: SupportRecommendation;
  decision: DecisionStatus;
};

const decisions: { value: DecisionStatus; label: string }[] = [
  { value: 'approved', label: 'Approve for human action' },
  { value: 'deferred', label: 'Defer pending more evidence' },
  { value: 'dismissed', label: 'Dismiss recommendation' },
];

type Props = Deciding & { reload: () => Promise<void>; onClose: () => void };

export function DecisionDialog({ learner, recommendation, decision, reload, onClose }: Props) {
  // The date starts empty even for a deferral. Its field is present, required and no earlier than
  // manilaDate(), only while the draft's decision is deferred; so a dialog opened with Approve
  // gains the field once the user switches to Defer.
  const record: SupportDecision = { decision, reason: '', defer_until: '' };
  return (
    <SaveDialog
      size="lg"
      eyebrow="Human verification required"
      title={recommendation.rule || 'Recommendation decision'}
      submitLabel="Record decision"
      busyLabel="Recording…"
      keepAs={`decision on ${recommendation.key} for learner ${learner}`}
      record={record}
      save={(draft, options) =>
        rereadAfter(recordRecommendationDecision(learner, recommendation, draft, options), reload)
      }
      onSaved={onClose}
      onClose={onClose}
    >
      {(field, { draft }) => (
        <>
          <div className="form-grid__wide">
            <Notice>
              This recommendation cannot change a learner record by itself. Your decision and the exact
              evidence snapshot will be preserved.
            </Notice>
          </div>
          <ChoiceField label="Decision" choices={decisions} {...field('decision')} />
          {draft.decision === 'deferred' && (
            <DateField
              label="Review again on"
              type="date"
              required
              min={manilaDate()}
              {...field('defer_until')}
            />
          )}
          <TextAreaField
            className="form-grid__wide"
            label="Reason and evidence verified"
            placeholder="Record what you checked and why you made this decision."
            rows={4}
            required
            minLength={5}
            {...field('reason')}
          />
        </>
      )}
    </SaveDialog>
  );
}
