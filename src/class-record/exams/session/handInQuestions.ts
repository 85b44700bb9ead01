import { grouped } from '@/app/ui/counted';
import type { ExamSubmitPayload } from '../records';

type Progress = Pick<ExamSubmitPayload, 'answered_count' | 'question_count'>;

export function blanksText({ answered_count, question_count }: Progress): string {
  const blank = question_count - answered_count;
  if (blank <= 0) return 'You have answered every question.';
  return `${grouped(blank)} of ${grouped(question_count)} questions ${blank === 1 ? 'is' : 'are'} blank.`;
}

/** Before the learner hands in the answers for good. */
export const submitQuestion = (progress: Progress) => ({
  title: 'Submit this exam?',
  text: `${blanksText(progress)} Your answers can’t be changed afterwards.`,
  confirmLabel: 'Submit now',
});

/** Before the learner goes to another page of the client. */
export const leaveQuestion = (progress: Progress) => ({
  title: 'Leave and submit this exam?',
  text: `Leaving submits your exam as it is now. ${blanksText(progress)}`,
  confirmLabel: 'Submit and leave',
  danger: true,
});
