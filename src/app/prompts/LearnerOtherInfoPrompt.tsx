/*
 * Opens the learner information form in a dialog when the user's own record isn't completed.
 * `useReminder` runs `learnerToAsk`, whose id opens the dialog and whose null keeps it shut.
 * Saving the form closes it just as dismissing it does.
 */
import { lazy, Suspense } from 'react';
import { getOwnProfile } from '@/app/session/ownProfile';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { getOtherInformation } from './api';
import { markPrompted, wasPrompted } from './promptOnce';
import { useReminder } from './useReminder';

const loadForm = () =>
  import('./LearnerOtherInfoForm').then((file) => ({ default: file.LearnerOtherInfoForm }));
const LearnerOtherInfoForm = lazy(loadForm);

/** The learner whose information is incomplete, if this session hasn't asked yet. */
async function learnerToAsk(signal: AbortSignal): Promise<number | null> {
  const { student_id } = await getOwnProfile();
  const key = `learner-info-prompt:${student_id}`;
  if (!student_id || wasPrompted(key)) return null;
  const { completed } = await getOtherInformation(student_id, signal);
  if (completed) return null;
  // Loaded before the dialog opens, so that it doesn't open empty. If this fails, the key isn't
  // marked yet.
  await loadForm();
  // The import takes no signal, so an unmount meanwhile is caught here and doesn't use up the
  // session's reminder.
  if (signal.aborted) return null;
  markPrompted(key);
  return student_id;
}

/** Reminds a learner once a session of what is still to be answered. */
export function LearnerOtherInfoPrompt({ enabled }: { enabled: boolean }) {
  const { learner, close } = useReminder(enabled, learnerToAsk);
  return (
    <ModalDialog
      open={learner !== null}
      eyebrow="Profile update"
      title="Review your learner information"
      onClose={close}
      footer={<CloseButton>Later</CloseButton>}
    >
      <Suspense>{learner && <LearnerOtherInfoForm studentId={learner} onSaved={close} />}</Suspense>
    </ModalDialog>
  );
}
