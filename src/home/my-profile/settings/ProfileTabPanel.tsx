/*
 * Chooses what stands under an open tab and hands it the part of the profile that it needs. Most
 * of the panels are split off and loaded on demand behind one shared fallback, while the cards for
 * payments, PTA, picture and signature come along with this module. Changes travel upward:
 * pictures and the signature report changed profile fields, and the teacher's health and program
 * go back into the state that is shared with the tab marks.
 */
import { Suspense } from 'react';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { StatePanel } from '@/app/ui/StatePanel';
import { ProfilePictureCard } from '../pictures/ProfilePictureCard';
import { SignaturePanel } from '../pictures/SignaturePanel';
import type { OwnProfile } from '../records';
import { PaymentsSummaryCard } from '../services/PaymentsSummaryCard';
import { PtaSummaryCard } from '../services/PtaSummaryCard';
import type { ProfileTab } from './profileTabs';
import type { useTeacherState } from './useTeacherState';

/**
 * The import stands inside a function so that the panel's code is not fetched together with this
 * module; `then` picks the named export out of the loaded file.
 */
const FamilyTreePanel = lazyScreen(() =>
  import('../services/FamilyTreePanel').then((file) => file.FamilyTreePanel),
);
const TeacherProgramPanel = lazyScreen(() =>
  import('../services/TeacherProgramPanel').then((file) => file.TeacherProgramPanel),
);
const EnrollmentPanel = lazyScreen(() =>
  import('../services/EnrollmentPanel').then((file) => file.EnrollmentPanel),
);
const OtherInformationPanel = lazyScreen(() =>
  import('../services/OtherInformationPanel').then((file) => file.OtherInformationPanel),
);
const LibraryScopePanel = lazyScreen(() =>
  import('../services/LibraryScopePanel').then((file) => file.LibraryScopePanel),
);
const LearnerHealthPanel = lazyScreen(() =>
  import('../health/LearnerHealthPanel').then((file) => file.LearnerHealthPanel),
);
const TeacherHealthPanel = lazyScreen(() =>
  import('../health/TeacherHealthPanel').then((file) => file.TeacherHealthPanel),
);

const ProfileSelfiePanel = lazyScreen(() =>
  import('@/attendance/ProfileSelfiePanel').then((file) => file.ProfileSelfiePanel),
);

type Props = {
  tab: ProfileTab;
  profile: OwnProfile;
  /**
   * Held above the tabs, so it outlasts a change of tab and also feeds their marks.
   */
  teacher: ReturnType<typeof useTeacherState>;
  /**
   * Takes only the fields that changed; the page lays them over the profile it holds.
   */
  onChanged: (changed: Partial<OwnProfile>) => void;
};

/** What stands under a tab that is loaded when it is opened. */
export function ProfileTabPanel(props: Props) {
  // The boundary encloses just the panel, so the page around it stays while the code is loading.
  return (
    <Suspense fallback={<StatePanel compact />}>
      <Panel {...props} />
    </Suspense>
  );
}

function Panel({ tab, profile, teacher: { health, review }, onChanged }: Props) {
  switch (tab) {
    case 'family':
      return <FamilyTreePanel profile={profile} />;
    case 'program':
      // The new review goes straight into the shared state, from which the mark on the tab is
      // worked out.
      return <TeacherProgramPanel profile={profile} onChanged={review.setData} />;
    case 'payments':
      return <PaymentsSummaryCard payments={profile.payment_profile} />;
    case 'pta':
      return <PtaSummaryCard />;
    case 'enrollment':
      return <EnrollmentPanel />;
    case 'other-information':
      return <OtherInformationPanel profile={profile} />;
    case 'health':
      // The tab is offered to learners and teachers only, so whoever is no learner is treated as a
      // teacher below.
      if (profile.profile_type === 'student') return <LearnerHealthPanel profile={profile} />;
      return (
        <TeacherHealthPanel
          health={health.data}
          loading={health.loading}
          error={health.error}
          onSaved={health.reload}
          onRetry={health.reload}
        />
      );
    case 'photo':
      // For learners this is the attendance photo, which has its own panel and a policy on
      // changing it.
      if (profile.profile_type === 'student') {
        return (
          <ProfileSelfiePanel
            ready={profile.profile_photo_ready}
            updatedAt={profile.profile_photo_updated_at}
            changePolicy={profile.profile_photo_change}
            onChanged={onChanged}
          />
        );
      }
      return (
        <ProfilePictureCard
          ready={profile.profile_photo_ready}
          updatedAt={profile.profile_photo_updated_at}
          onChanged={onChanged}
        />
      );
    case 'library':
      return <LibraryScopePanel profile={profile} />;
    case 'signature':
      return <SignaturePanel ready={profile.signature_ready} onChanged={onChanged} />;
    // 'profile' and 'security' have no panel here and end up with nothing.
    default:
      return null;
  }
}
