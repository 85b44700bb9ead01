/*
 * Loads one family request, lists the people it names, and lets a reviewer approve it or send it
 * back with a note. The status and the members of the loaded data decide which buttons, note field
 * and hints appear, so a reload is enough to bring the dialog up to date. A decision runs through
 * useOperation: success hands a title and text to the caller, failure keeps the dialog open and
 * loads the request again. The dialog never closes itself; the caller has to remove it.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import { replyStatus } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { useRest } from '@/app/ui/useRest';
import { type FamilyDecision, getFamilyRequest, reviewFamilyRequest } from './api';
import { recordedTime, relativeLine } from './notices';
import './FamilyReviewDialog.css';

/**
 * What the caller shows after a decision on a pending request. Taking back an approval has its own
 * text in takenBack.
 */
const outcomes: Record<FamilyDecision, [title: string, text: string]> = {
  approved: [
    'Family details approved',
    'The family record is approved for the adviser, administrator, and principal. Their matching notifications are now marked as read.',
  ],
  rejected: [
    'Correction requested',
    'The learner was asked to correct and resubmit the family details. Matching reviewer notifications are now marked as read.',
  ],
};

/**
 * Replaces the rejected text when the request was already approved, because people then leave a
 * record instead of never reaching it.
 */
const takenBack: [title: string, text: string] = [
  'Correction requested',
  'The people of this submission are off the learner’s record. The learner was asked to name the right ones.',
];

/**
 * Added to the approval text only when a correction will be offered afterwards; otherwise it would
 * promise a button that canTakeBack hides.
 */
const wayBack =
  'If somebody was approved by mistake, open this notification again, under “Read only”, and request a correction.';

type Props = {
  request: number;
  /** The name as the notice gives it, until the submission is here. */
  learner?: string;
  /**
   * Called only after a decision went through, with the message that is to take the dialog's
   * place.
   */
  onReviewed: (title: string, text: string) => void;
  onClose: () => void;
};

/** What a learner has said of the family, for one of those who may approve it. */
export function FamilyReviewDialog({ request, learner, onReviewed, onClose }: Props) {
  const { data, error, failure, loading, reload } = useLoad(
    (signal) => getFamilyRequest(request, signal),
    [request],
    { fallback: 'The family submission could not be loaded.' },
  );
  // A 403 shows the forbidden panel without a retry; other failures keep the retry button.
  const isRefused = replyStatus(failure) === 403;
  const { busy, outcome, run, clear } = useOperation();
  const [note, setNote] = useState('');
  // Holds the refusal made here, before sending. One from the server arrives in
  // outcome.refused.note, and the field shows this one first.
  const [noteError, setNoteError] = useState('');
  // False while nothing is loaded, so the footer then offers just Close.
  const isPending = data?.status === 'pending';
  // A corrected surname is corrected again by the next submission.
  const namesPeople = Boolean(data?.members.some(({ parent_id }) => !parent_id));
  // One member without a parent_id is enough. An approved request whose members all carry one,
  // such as parent_id 3, can only be read.
  const canTakeBack = data?.status === 'approved' && namesPeople;
  const canReturn = isPending || canTakeBack;
  // The button that returned a submission may take back an approval now.
  useRest(data?.status);

  // Sends the decision for the data on screen. The name of the decision doubles as the busy key:
  // 'approved' puts the approve button in its busy state, 'rejected' disables it.
  async function review(decision: FamilyDecision) {
    if (!data) return;
    const sent = note.trim();
    // The check uses the trimmed note, so three spaces count as no note and nothing is sent. An
    // approval may go without one.
    if (decision === 'rejected' && !sent) {
      setNoteError('Add a correction note before returning this submission.');
      return;
    }
    const isReviewed = await run(
      decision,
      async () => {
        // The loaded data goes along because reviewFamilyRequest takes version and status from it:
        // an approved status adds takes_back to the request.
        await decidedAtOnce(reviewFamilyRequest(request, data, decision, sent));
      },
      'This family submission could not be reviewed.',
    );
    if (isReviewed) {
      // With canTakeBack the footer has no approve button, so takenBack can only follow a
      // rejection.
      const [title, text] = canTakeBack ? takenBack : outcomes[decision];
      onReviewed(title, decision === 'approved' && namesPeople ? `${text} ${wayBack}` : text);
    }
    // A colleague may have been faster: then there is nothing left to decide.
    else void reload();
  }

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Family record verification"
      title={data?.learner.name || learner || 'Review family details'}
      dismissible={busy === null}
      unsaved={canReturn && note.trim() !== ''}
      onClose={onClose}
      footer={
        isPending ? (
          <>
            <Button disabled={busy !== null} onClick={() => review('rejected')}>
              Request correction
            </Button>
            <Button
              variant="primary"
              icon={Check}
              busy={busy === 'approved'}
              disabled={busy === 'rejected'}
              onClick={() => review('approved')}
            >
              {busy ? 'Saving…' : 'Approve for all reviewers'}
            </Button>
          </>
        ) : (
          <>
            {canTakeBack && (
              <Button busy={busy !== null} onClick={() => review('rejected')}>
                Request correction
              </Button>
            )}
            <CloseButton>Close</CloseButton>
          </>
        )
      }
    >
      {!data && (
        <StatePanel
          compact
          type={isRefused ? 'forbidden' : error ? 'error' : 'loading'}
          message={error}
          onRetry={isRefused ? undefined : reload}
          retrying={loading}
        />
      )}
      {data && (
        <>
          <p>
            {[data.learner.name, data.section?.name, isPending ? 'awaiting one shared approval' : data.status]
              .filter(Boolean)
              .join(' · ')}
          </p>
          <h3>Submitted parent and guardian details</h3>
          <p>{recordedTime(data.submitted_at)}</p>
          <ul className="family-review">
            {data.members.map((member) => (
              <li key={`${member.relationship} ${member.lastname}`}>{relativeLine(member)}</li>
            ))}
          </ul>
        </>
      )}
      {canTakeBack && (
        <Notice tone="info">
          They are on record. Requesting a correction takes them off this learner’s record: they no longer
          read it, and the learner can name the right ones.
        </Notice>
      )}
      {canReturn && (
        <TextAreaField
          label="Correction note (required only when returning)"
          placeholder="Explain what the learner needs to correct."
          value={note}
          error={noteError || outcome?.refused?.note}
          onChange={(text) => {
            // Typing drops both kinds of note error. Without clear, the server's refusal of the
            // earlier note would stay under the new text.
            setNote(text);
            setNoteError('');
            clear();
          }}
        />
      )}
      {outcome?.failed && !outcome.refused?.note && <Notice tone="danger">{outcome.text}</Notice>}
    </ModalDialog>
  );
}
