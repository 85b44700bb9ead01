import { normalizeRoleSlug, toList } from '@/app/access/roles';
import { joinPersonName } from '@/app/personNames';
import type { AuthUser } from '@/app/session/types';
import { displayName } from '@/app/ui/displayName';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import type { OwnProfile } from '../records';

type Props = { user: AuthUser; profile: OwnProfile | null };

/** The name, photo and functions of the signed-in person; the record tells more than the session. */
export function Identity({ user, profile }: Props) {
  const name = profile ? joinPersonName(profile) : displayName(user);
  const slugs = [user.role, ...toList(user.roles)].map(normalizeRoleSlug).filter(Boolean);
  const roles = profile?.roles ?? [...new Set(slugs)].map((slug) => slug.replaceAll('_', ' '));
  // Learners have the photo that attendance is compared with, others a picture of their own choice.
  const Photo = user.student_id ? LearnerPhoto : PersonPhoto;
  return (
    <div className="my-profile__person">
      <Photo
        self
        name={name}
        ready={profile?.profile_photo_ready ?? user.profile_photo_ready}
        version={profile?.profile_photo_updated_at ?? user.profile_photo_updated_at}
      />
      <div>
        <h3>{name}</h3>
        <p className="my-profile__roles">
          {[...roles, ...(profile ? [profile.school?.school_name || 'NIMBRA school'] : [])].join(' · ')}
        </p>
        <p>{user.email || profile?.username}</p>
      </div>
    </div>
  );
}
