/*
 * Shows the signed-in person's own profile in a dialog, built from two sources. The session's user
 * is there at once and carries the identity, the work modes and the way out; the loaded profile
 * then adds completion, badges, figures and the account history. Parts that need the profile stay
 * away or show a loading or error panel until it has come. What a reader picks here is handed to
 * the caller through callbacks, and a link closes the dialog before it leads elsewhere.
 */
import { LogOut, Printer, UserCog, UserRound } from 'lucide-react';
import { type RefObject, useEffect, useRef } from 'react';
import { printPage } from '@/app/export/printPage';
import { heedFunctions } from '@/app/session/heedFunctions';
import type { WorkModeResult } from '@/app/session/types';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { MetricTile } from '@/app/ui/MetricTile';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { ProfileCompletionCard } from '@/app/ui/ProfileCompletionCard';
import { StatePanel } from '@/app/ui/StatePanel';
import type { GameLevelProfile } from '@/games/api';
import { GameLevels } from './my-profile/GameLevels';
import { LeadershipBadges } from './my-profile/LeadershipBadges';
import { leadershipBadges } from './my-profile/learnerOffices';
import { AccountHistory } from './my-profile/overview/AccountHistory';
import { Identity } from './my-profile/overview/Identity';
import { metricCards } from './my-profile/overview/metricCards';
import { useProfileOverview } from './my-profile/overview/useProfileOverview';
import { completionPath, profileCompletion } from './my-profile/profileCompletion';
import { WorkModeChooser } from './my-profile/WorkModeChooser';
import './MyProfileModal.css';

type Props = {
  open: boolean;
  /** Outlives the dialog: it opens again where its reader was. */
  activityPage: RefObject<number>;
  onClose: () => void;
  onNavigate: (path: string) => void;
  onSignOut: () => void;
  signingOut?: boolean;
  onSwitchMode: (mode: string) => Promise<WorkModeResult>;
  scrabbleProfile: GameLevelProfile | null;
  chessProfile: GameLevelProfile | null;
  generalsProfile: GameLevelProfile | null;
};

/**
 * Who the system thinks the signed-in person is, and the way out. What the session knows is there at once, and without
 * connection too: a shared phone must let everyone sign out.
 */
export function MyProfileModal({
  open,
  activityPage,
  onClose,
  onNavigate,
  onSignOut,
  signingOut,
  onSwitchMode,
  scrabbleProfile,
  chessProfile,
  generalsProfile,
}: Props) {
  // The hooks from here to the effect must stay above the early return for a missing user: React
  // needs them in the same order at each render, also at the one after signing out.
  const { user } = useAuth();
  const { data: profile, error, loading, health, reload, turnTo } = useProfileOverview(open, activityPage);
  // Lets the effect below read the user of the latest render without depending on it. With the
  // user among its dependencies, the effect would run again at each change of the user, and not
  // just when a profile has come.
  const latestUser = useRef(user);
  latestUser.current = user;
  // Runs after the first render too, when there may be no profile yet: then `named` is undefined
  // rather than an empty list, so heedFunctions can tell "not known" from "none". Without a user
  // nothing is passed on.
  useEffect(() => {
    const named = profile?.work_modes?.map(({ key }) => key);
    if (latestUser.current) heedFunctions(latestUser.current, named);
  }, [profile]);
  if (!user) return null;
  // The loaded profile wins over the session, and its empty list counts as an answer, since `??`
  // passes over null and undefined alone. A profile with no modes hides the chooser, even where
  // the session still names two.
  const modes = profile?.work_modes ?? user.work_modes ?? [];
  // Offices are looked up for a student's profile only; anyone else gets an empty list, which
  // leaves out the whole badge section with its heading.
  const badges = profile?.profile_type === 'student' ? leadershipBadges(profile.student_badges) : [];
  const metrics = profile ? metricCards(profile) : [];

  // Shared by the footer, the game levels and the completion card, so that a link from any of them
  // closes the dialog first and doesn't leave it lying over the page that it leads to.
  function leaveFor(path: string) {
    onClose();
    onNavigate(path);
  }

  return (
    <ModalDialog
      open={open}
      onClose={onClose}
      size="xl"
      eyebrow="My NIMBRA School Records profile"
      title="Account, roles, and activity"
      headerActions={<IconButton icon={Printer} label="Print / PDF" onClick={() => void printPage()} />}
      footer={
        <>
          <PhoneActionButton
            icon={UserRound}
            label="Profile & password"
            onClick={() => leaveFor('/settings/profile')}
          />
          {profile?.can_manage_accounts && (
            <PhoneActionButton
              icon={UserCog}
              label="Account management"
              onClick={() => leaveFor('/settings/accounts')}
            />
          )}
          <Button className="my-profile__sign-out" icon={LogOut} busy={signingOut} onClick={onSignOut}>
            {signingOut ? 'Signing out…' : 'Sign out'}
          </Button>
        </>
      }
    >
      <div className="my-profile">
        <Identity user={user} profile={profile} />
        <GameLevels
          scrabble={scrabbleProfile}
          chess={chessProfile}
          generals={generalsProfile}
          onNavigate={leaveFor}
        />
        {profile && health ? (
          <ProfileCompletionCard
            fields={profileCompletion(profile, health)}
            editPath={completionPath(profile, health)}
            onEdit={leaveFor}
          />
        ) : (
          <StatePanel
            compact
            type={error ? 'error' : 'loading'}
            title={error ? undefined : 'Loading your NIMBRA profile'}
            message={error}
            onRetry={reload}
            retrying={loading}
          />
        )}
        {modes.length > 1 && (
          <WorkModeChooser
            modes={modes}
            active={profile?.active_work_mode ?? user.active_work_mode}
            onSwitch={onSwitchMode}
          />
        )}
        {badges.length > 0 && (
          <section>
            <p className="eyebrow">Learner leadership</p>
            <h3>My NIMBRA badges</h3>
            <LeadershipBadges badges={badges} />
          </section>
        )}
        {metrics.length > 0 && (
          <div className="my-profile__metrics">
            {metrics.map(({ key, label, count }) => (
              <MetricTile key={key} label={label} value={grouped(count)} />
            ))}
          </div>
        )}
        {profile?.can_view_audit_logs && <AccountHistory profile={profile} busy={loading} onPage={turnTo} />}
      </div>
    </ModalDialog>
  );
}
