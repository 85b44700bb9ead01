import { useEffect, useState } from 'react';
import { getOwnProfile } from '@/app/session/ownProfile';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { getFamilyProfile } from './api';
import { FamilyDetailsForm, type LearnerOfFamily } from './FamilyDetailsForm';
import { markPrompted, wasPrompted } from './promptOnce';

/** The learner without a family on record, if this session hasn't asked yet. */
async function learnerToAsk(signal: AbortSignal): Promise<LearnerOfFamily | null> {
  const { student_id, school_id, school_year_id } = await getOwnProfile();
  const key = `student-family-prompt:${student_id}`;
  if (!student_id || !school_id || !school_year_id || wasPrompted(key)) return null;
  const { relationships, request } = await getFamilyProfile(student_id, school_year_id, signal);
  if (relationships?.length || request?.status === 'pending' || signal.aborted) return null;
  markPrompted(key);
  return { student_id, school_id, school_year_id };
}

/** Reminds a learner once a session that the school doesn't know the family. */
export function FamilyDetailsPrompt({ enabled }: { enabled: boolean }) {
  const [profile, setProfile] = useState<LearnerOfFamily | null>(null);
  useEffect(() => {
    if (!enabled) return;
    const controller = new AbortController();
    learnerToAsk(controller.signal).then(setProfile, () => undefined);
    return () => controller.abort();
  }, [enabled]);

  const close = () => setProfile(null);
  return (
    <ModalDialog
      open={profile !== null}
      size="lg"
      eyebrow="Family record required"
      title="Complete your parent or guardian information"
      onClose={close}
      footer={<Button onClick={close}>Continue later</Button>}
    >
      {profile && <FamilyDetailsForm profile={profile} onSubmitted={close} />}
    </ModalDialog>
  );
}
