/*
 * Shows the photo of the signed-in user, taking its readiness and version from the session while
 * the caller supplies the name.
 */
import { useAuth } from '@/app/session/useAuth';
import { PersonPhoto } from '@/app/ui/PersonPhoto';

/** The signed-in player. */
export function OwnPhoto({ name }: { name: string | null | undefined }) {
  const { user } = useAuth();
  return (
    <PersonPhoto
      self
      name={name}
      ready={user?.profile_photo_ready}
      version={user?.profile_photo_updated_at}
    />
  );
}
