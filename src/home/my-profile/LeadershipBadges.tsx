/*
 * Lists the badges in the order given, keyed by title and line together, so the same title may
 * come twice as long as its lines differ.
 */
import { Award } from 'lucide-react';
import type { LeadershipBadge } from './learnerOffices';
import './LeadershipBadges.css';

export function LeadershipBadges({ badges }: { badges: LeadershipBadge[] }) {
  return (
    <ul className="leadership-badges">
      {badges.map(({ title, line, note }) => (
        <li key={`${title} ${line}`}>
          <Award size={22} aria-hidden />
          <div>
            <strong>{title}</strong>
            <p>{line}</p>
            <small>{note}</small>
          </div>
        </li>
      ))}
    </ul>
  );
}
