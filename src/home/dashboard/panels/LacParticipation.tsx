/*
 * Lists a teacher's certificates as preview links under their count, and names what the profile
 * still lacks before they can be downloaded.
 */
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import type { LacRegister } from '@/forms/api';
import './LacParticipation.css';

/** A teacher's own certificates of faculty development; nothing until there is one. */
export function LacParticipation({ register }: { register: LacRegister }) {
  // A register without my_events is treated like one with an empty list, so the card is left out
  // in both cases.
  const { my_events: events = [], profile_completion: profile } = register;
  if (events.length === 0) return null;
  // The hint about the profile needs a profile_completion that is present and not complete; the
  // links are shown either way.
  return (
    <Card className="lac-participation" eyebrow="My certificates" title="LAC participation">
      <div>
        <p>{counted(events.length, 'certificate')} assigned to your teacher profile.</p>
        {profile && !profile.complete && (
          <p>
            Complete your profile to download · Missing: {profile.missing.join(', ')}.{' '}
            <Link to="/settings/profile">Update profile</Link>
          </p>
        )}
      </div>
      <ul>
        {events.map(({ id, title }) => (
          <li key={id}>
            <Link to={`/certificates/attendance?view=lac&event_id=${id}&preview=1`}>{title} · Preview</Link>
          </li>
        ))}
      </ul>
    </Card>
  );
}
