/*
 * Lays out the profile page: a refresh button, the tabs and the panel of the open tab. The details
 * draft is held here, and forms inside the panels report unsaved input through UnsavedParts, which
 * feeds both the question before a refresh and the one before leaving. Panels with forms are
 * hidden instead of unmounted, so that typed text survives a change of tab.
 */
import { RefreshCw } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { ProfileCompletionCard } from '@/app/ui/ProfileCompletionCard';
import { Tabs } from '@/app/ui/Tabs';
import { UnsavedParts } from '@/app/ui/unsavedParts';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useUnsavedParts } from '@/app/ui/useUnsavedWork';
import { WorkPage } from '@/app/ui/WorkPage';
import { profileCompletion } from '../profileCompletion';
import type { OwnProfile } from '../records';
import { DetailsPanel } from './DetailsPanel';
import { PasswordPanel } from './PasswordPanel';
import { ProfileTabPanel } from './ProfileTabPanel';
import { type ProfileTab, tabsOf } from './profileTabs';
import { useDetailsForm } from './useDetailsForm';
import type { useProfileTab } from './useProfileTab';
import type { useTeacherState } from './useTeacherState';
import './ProfileSettings.css';

/** What was typed in them stays while one looks at another tab. */
const tabsWithForms: ProfileTab[] = ['family', 'program', 'enrollment', 'other-information', 'health'];

type Props = {
  profile: OwnProfile;
  tab: ReturnType<typeof useProfileTab>;
  teacher: ReturnType<typeof useTeacherState>;
  refreshing: boolean;
  /** Why it couldn't be read again. */
  problem: string;
  /**
   * Called once the user has agreed to lose unsaved input, or when there is none.
   */
  onRefresh: () => void;
  /**
   * Takes just the fields that changed, not a whole profile.
   */
  onChanged: (changed: Partial<OwnProfile>) => void;
};

export function ProfileSettings({ profile, tab, teacher, refreshing, problem, onRefresh, onChanged }: Props) {
  // Created at page level, so the details panel and its draft don't depend on which tab is open.
  const form = useDetailsForm(profile, onChanged);
  const { unsaved, holdPart, leaveQuestion } = useUnsavedParts();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // For teachers the tabs also depend on health and review data that load separately, so the list
  // can change after the first render.
  const tabs = tabsOf(profile, { health: teacher.health.data, review: teacher.review.data });
  const isOpen = (key: string) => tab.value === key;
  // A ref and not state: adding a tab must not cause another render, and the change of tab that
  // adds it already renders.
  const visited = useRef(new Set<ProfileTab>());
  // Done while rendering, before the filter below reads the set. Adding the same tab again changes
  // nothing.
  visited.current.add(tab.value);
  const panel = { profile, teacher, onChanged };

  // With nothing unsaved the refresh starts at once. Otherwise it waits for the answer, and a
  // refusal leaves everything as it is.
  async function refresh() {
    const text = 'What you have typed and not saved will be replaced by what the school has on record.';
    if (!unsaved || (await confirmAction({ text, confirmLabel: 'Refresh' }))) onRefresh();
  }

  // Details and password stay mounted from the start. Of the others, the open tab is mounted, and
  // so is a visited one from tabsWithForms: after going from "family" to "health", the family
  // panel remains but hidden. A tab outside that list is unmounted when left and begins anew.
  // Since the filter runs over `tabs`, a panel also goes when its tab is no longer offered.
  return (
    <WorkPage
      eyebrow="Shared NIMBRA identity"
      title="My profile"
      about="Update your personal details and synchronize one secure password across NIMBRA and connected LMS services."
      actions={
        <Button icon={RefreshCw} busy={refreshing} onClick={refresh}>
          Refresh
        </Button>
      }
      notices={problem && <Notice tone="danger">{problem}</Notice>}
    >
      {profile.profile_type === 'teacher' && (
        <ProfileCompletionCard
          compact
          fields={profileCompletion(profile, { teacher: teacher.health.data })}
        />
      )}
      <div className="profile-settings">
        <Tabs beside label="Profile settings sections" items={tabs} value={tab.value} onChange={tab.choose} />
        <div className="profile-settings__panel">
          <UnsavedParts value={holdPart}>
            <div hidden={!isOpen('profile')}>
              <DetailsPanel profile={profile} form={form} />
            </div>
            <div hidden={!isOpen('security')}>
              <PasswordPanel username={profile.username} />
            </div>
            {tabs
              .filter(({ key }) => isOpen(key) || (tabsWithForms.includes(key) && visited.current.has(key)))
              .map(({ key }) => (
                <div key={key} hidden={!isOpen(key)}>
                  <ProfileTabPanel tab={key} {...panel} />
                </div>
              ))}
          </UnsavedParts>
        </div>
      </div>
      {confirmationModal}
      {leaveQuestion}
    </WorkPage>
  );
}
