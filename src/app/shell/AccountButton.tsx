/*
 * Renders the button that shows who is signed in, and calls `onOpen` when it is pressed. Name and
 * photo come from `user`, the officer's mark from `context`, and the small line from both.
 */
import { Award, BadgeCheck } from 'lucide-react';
import type { AccessFlags, SchoolContext } from '@/app/access/types';
import type { AuthUser } from '@/app/session/types';
import { displayName } from '@/app/ui/displayName';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { currentAccess, officerMark } from './shellTexts';
import './AccountButton.css';

type Props = { user: AuthUser; context: SchoolContext; access: AccessFlags; onOpen: () => void };

export function AccountButton({ user, context, access, onOpen }: Props) {
  const name = displayName(user);
  const mark = officerMark(context);
  // Compared by its exact wording: if `officerMark` worded it otherwise, that officer would get
  // the other icon without any error.
  const MarkIcon = mark === 'SSLG officer' ? Award : BadgeCheck;
  // Needs its capital letter, as JSX takes a lower-case name for an HTML tag.
  const Photo = access.isStudent ? LearnerPhoto : PersonPhoto;

  return (
    <button type="button" className="account-button" aria-haspopup="dialog" onClick={onOpen}>
      <span className="account-button__photo">
        <Photo self name={name} ready={user.profile_photo_ready} version={user.profile_photo_updated_at} />
        {mark && (
          <span className="account-button__mark" title={mark}>
            <MarkIcon size={12} aria-label={mark} />
          </span>
        )}
      </span>
      <span className="account-button__text">
        <strong>{name}</strong>
        <small>
          {currentAccess(context, user)} {user.sso_provider === 'google' && <em>Google SSO</em>}
        </small>
      </span>
    </button>
  );
}
