import { Fragment } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { listRefusedSubmissions, type PendingExamSubmission } from './submissionStore';

type Props = { actorId: number; onSend: (submission: PendingExamSubmission) => void };

/** Answers that the server did not accept. They stay on the device, for the teacher to decide. */
export function RefusedSubmissions({ actorId, onSend }: Props) {
  const { data } = useLoad(() => listRefusedSubmissions(actorId), [actorId]);
  return data?.map((submission) => (
    <Fragment key={submission.attempt_id}>
      <Notice tone="warning" title={`Your answers to “${submission.exam.title}” are still on this device`}>
        {submission.refusal}{' '}
        <Button size="sm" onClick={() => onSend(submission)}>
          Send them again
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
  ));
}
