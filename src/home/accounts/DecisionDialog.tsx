/*
 * Asks for the last word on one registration and sends the decision. The decision passed in sets
 * title, button and colour, and whether the record that approval opens is shown. SaveDialog keeps
 * the draft and saves it through decideRegistration; success goes to onDecided, failure to
 * onRefused.
 */
import { RadioField } from '@/app/ui/RadioField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { learnerChoices } from './accountRules';
import { type Decision, decideRegistration } from './api';
import { OpenedRecord } from './OpenedRecord';
import { requestKind } from './RegistrationRequests';
import type { RegistrationRequest } from './records';
import './DecisionDialog.css';

type Props = {
  request: RegistrationRequest;
  decision: Decision;
  /**
   * Gets the message for the page's notice; the page closes the dialog in the same callback.
   */
  onDecided: (message: string) => void;
  /** A colleague may have decided it already, or changed the record that it opens. */
  onRefused: (failure: unknown) => unknown;
  onClose: () => void;
};

export function DecisionDialog({ request, decision, onDecided, onRefused, onClose }: Props) {
  const approves = decision === 'approved';
  // True only for an approval with at least one likely learner. With two of them the button stays
  // disabled until one is chosen, and the choice is sent along. A rejection never asks, and then
  // the learner is absent from the request altogether.
  const asksWho = approves && request.likely_learners.length > 0;
  // The key for keeping the draft has both id and decision, so a note begun for a rejection stays
  // apart from one for an approval of the same request. A note of nothing but spaces is sent as
  // null. The hint under it depends on whether the applicant gets to read the note for this
  // decision.
  return (
    <SaveDialog
      size="sm"
      eyebrow="Registration review"
      title={`${approves ? 'Approve' : 'Reject'} ${request.full_name || 'registration'}?`}
      submitLabel={approves ? 'Approve registration' : 'Reject registration'}
      busyLabel="Submitting…"
      danger={!approves}
      keepAs={`registration ${request.id} ${decision}`}
      record={{ review_note: '', learner: '' }}
      disabled={({ learner }) => asksWho && !learner}
      save={({ review_note, learner }, options) =>
        decideRegistration(
          request,
          { decision, review_note: review_note.trim() || null, ...(asksWho && { learner }) },
          options,
        )
      }
      onSaved={onDecided}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p>
            {requestKind(request)} for <strong>{request.full_name}</strong>
            {request.section_name && ` · ${request.section_name}`}
          </p>
          {approves && (
            <p className="decision__record">
              {request.request_type === 'teacher' && <span>E-mail: {request.request_data.email}</span>}
              <OpenedRecord request={request} />
            </p>
          )}
          {asksWho && (
            <RadioField
              label="Which learner is this?"
              choices={learnerChoices(request)}
              {...field('learner')}
            />
          )}
          <TextAreaField
            label="Review note (optional)"
            hint={
              request.reads_note[decision]
                ? `${request.full_name} reads it.`
                : `It doesn’t reach ${request.full_name}, who gets no e-mail. Tell them yourself.`
            }
            rows={4}
            maxLength={1000}
            {...field('review_note')}
          />
        </>
      )}
    </SaveDialog>
  );
}
