/*
 * Lists the refused submissions that the device keeps for this learner and offers to send each
 * again or to remove it. Sending is left to `onSend`; removing is done here, after a question, and
 * ends with a reload so that the list shows what the device still holds. Answers in words appear
 * only where the submission carries some.
 */
import { Fragment } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { forgetAnswers } from './keptAnswers';
import {
  listRefusedSubmissions,
  type PendingExamSubmission,
  removePendingExamSubmission,
} from './submissionStore';

type Props = { actorId: number; onSend: (submission: PendingExamSubmission) => void };

/** Answers that the server did not accept. They stay on the device, for the teacher to decide. */
export function RefusedSubmissions({ actorId, onSend }: Props) {
  // Another learner on the same device has other submissions, so the list loads anew with
  // `actorId`.
  const { data, reload } = useLoad(() => listRefusedSubmissions(actorId), [actorId]);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Quillet Courses & Assessments' });

  async function remove({ attempt_id, exam }: PendingExamSubmission) {
    const isMeant = await confirmAction({
      title: 'Remove your answers from this device?',
      text: `Your teacher can't read your answers to “${exam.title}” any more then.`,
      confirmLabel: 'Remove',
      danger: true,
    });
    if (!isMeant) return;
    // The kept answers go first, and if that fails the submission stays listed. A failure to
    // remove the submission itself is swallowed, so that the reload still runs and shows it again.
    await forgetAnswers(actorId, attempt_id);
    await removePendingExamSubmission(actorId, attempt_id).catch(() => undefined);
    await reload();
  }

  return (
    <>
      {data?.map((submission) => (
        <Fragment key={submission.attempt_id}>
          <Notice
            tone="warning"
            title={`Your answers to “${submission.exam.title}” are still on this device`}
          >
            {submission.refusal}
            <br />
            <Button size="sm" onClick={() => onSend(submission)}>
              Send them again
            </Button>{' '}
            <Button size="sm" variant="quiet" onClick={() => void remove(submission)}>
              Remove
            </Button>
          </Notice>
          {submission.in_words?.length ? (
            <details>
              <summary>Show the answers to your teacher</summary>
              <ul>
                {submission.in_words.map((answer) => (
                  <li key={answer}>{answer}</li>
                ))}
              </ul>
            </details>
          ) : null}
        </Fragment>
      ))}
      {confirmationModal}
    </>
  );
}
