import { LogOut, UserRound } from 'lucide-react';
import { normalizeRoleSlug, toList } from '@/app/access/roles';
import type { WorkModeResult } from '@/app/session/types';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { displayName } from '@/app/ui/displayName';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { GameLevelProfile } from '@/games/api';
import { GameLevels } from './my-profile/GameLevels';
import { WorkModeChooser } from './my-profile/WorkModeChooser';
import './MyProfileModal.css';

type Props = {
  open: boolean;
  onClose: () => void;
  onNavigate: (path: string) => void;
  onSignOut: () => void;
  signingOut?: boolean;
  onSwitchMode: (mode: string) => Promise<WorkModeResult>;
  scrabbleProfile: GameLevelProfile | null;
  chessProfile: GameLevelProfile | null;
  generalsProfile: GameLevelProfile | null;
};

/** Who the system thinks the signed-in person is, and the way out. */
export function MyProfileModal({
  open,
  onClose,
  onNavigate,
  onSignOut,
  signingOut,
  onSwitchMode,
  scrabbleProfile,
  chessProfile,
  generalsProfile,
}: Props) {
  const { user } = useAuth();
  if (!user) return null;
  const name = displayName(user);
  const roles = new Set([user.role, ...toList(user.roles)].map(normalizeRoleSlug).filter(Boolean));

  function leaveFor(path: string) {
    onClose();
    onNavigate(path);
  }

  return (
    <ModalDialog
      open={open}
      onClose={onClose}
      eyebrow="My NIMBRA School Records profile"
      title="Account, roles, and activity"
      footer={
        <>
          <Button icon={UserRound} onClick={() => leaveFor('/settings/profile')}>
            Profile & password
          </Button>
          <Button className="my-profile__sign-out" icon={LogOut} busy={signingOut} onClick={onSignOut}>
            {signingOut ? 'Signing out…' : 'Sign out'}
          </Button>
        </>
      }
    >
      <div className="my-profile">
        <div className="my-profile__person">
          <LearnerPhoto self name={name} ready={user.profile_photo_ready} />
          <div>
            <h3>{name}</h3>
            <p className="my-profile__roles">{[...roles].join(' · ').replaceAll('_', ' ')}</p>
            <p>{user.email}</p>
          </div>
        </div>
        {user.work_modes && user.work_modes.length > 1 && (
          <WorkModeChooser modes={user.work_modes} active={user.active_work_mode} onSwitch={onSwitchMode} />
        )}
        <GameLevels
          scrabble={scrabbleProfile}
          chess={chessProfile}
          generals={generalsProfile}
          onNavigate={leaveFor}
        />
      </div>
    </ModalDialog>
  );
}
