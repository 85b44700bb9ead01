import { lazy, Suspense } from 'react';
import { getOwnProfile } from '@/app/session/ownProfile';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { getFamilyProfile } from './api';
import type { LearnerOfFamily } from './FamilyDetailsForm';
import { markPrompted, wasPrompted } from './promptOnce';
import { useReminder } from './useReminder';

/** Few learners need it: it doesn't come with the start page. */
const loadForm = () => import('./FamilyDetailsForm').then((file) => ({ default: file.FamilyDetailsForm }));
const FamilyDetailsForm = lazy(loadForm);

/** The learner without a family on record, if this session hasn't asked yet. */
async function learnerToAsk(signal: AbortSignal): Promise<LearnerOfFamily | null> {
  const { student_id, school_id, school_year_id } = await getOwnProfile();
  const key = `student-family-prompt:${student_id}`;
  if (!student_id || !school_id || !school_year_id || wasPrompted(key)) return null;
  const { relationships, request } = await getFamilyProfile(student_id, school_year_id, signal);
  if (relationships?.length || request?.status === 'pending') return null;
  await loadForm();
  if (signal.aborted) return null;
  markPrompted(key);
  return { student_id, school_id, school_year_id };
}

/** Reminds a learner once a session that the school doesn't know the family. */
export function FamilyDetailsPrompt({ enabled }: { enabled: boolean }) {
  const { learner, close } = useReminder(enabled, learnerToAsk);
  return (
    <ModalDialog
      open={learner !== null}
      size="lg"
      eyebrow="Family record required"
      title="Complete your parent or guardian information"
      // What is typed stays on the device, and is offered again.
      unsaved={false}
      onClose={close}
      footer={<CloseButton>Continue later</CloseButton>}
    >
      <Suspense>{learner && <FamilyDetailsForm profile={learner} onSubmitted={close} />}</Suspense>
    </ModalDialog>
  );
}
