/*
 * Shows who a person is: photo cell, name, role, school and the first identifier found among
 * email, LRN and username.
 */
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { InventoryIdentity } from '../api';
import { personName, personRole } from './personHistory';

export function PersonIdentityCard({ identity }: { identity: InventoryIdentity | undefined }) {
  // An absent identity becomes an empty object: both ids are then null and the fallback texts
  // show. The photo counts as ready unless the flag is exactly false, so a missing flag means
  // ready.
  const { type, id, email, lrn, username, school_name, profile_photo_ready } = identity ?? {};
  return (
    <PersonIdentityCell
      className="person-identity-card"
      learnerId={type === 'student' ? id : null}
      accountId={type === 'user' ? id : null}
      ready={profile_photo_ready !== false}
      name={personName(identity)}
    >
      <strong>{personName(identity)}</strong>
      <span>
        {personRole(identity)} · {school_name || 'Nimbra school'}
      </span>
      <small>{email || lrn || username || 'No secondary identifier'}</small>
    </PersonIdentityCell>
  );
}
