import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { listRefusedSubmissions, type PendingExamSubmission } from './submissionStore';

type Props = { actorId: number; onSend: (submission: PendingExamSubmission) => void };

/** Answers that the server did not accept. They stay on the device, for the teacher to decide. */
export function RefusedSubmissions({ actorId, onSend }: Props) {
  const { data } = useLoad(() => listRefusedSubmissions(actorId), [actorId]);
  return data?.map((submission) => (
    <Notice
      key={submission.attempt_id}
      tone="warning"
      title={`Your answers to “${submission.exam.title}” are still on this device`}
    >
      {submission.refusal}{' '}
      <Button size="sm" onClick={() => onSend(submission)}>
        Send them again
      </Button>
    </Notice>
  ));
}
