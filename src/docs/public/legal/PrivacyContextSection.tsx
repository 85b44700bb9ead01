/*
 * Shows the reader's name, role and a list of privacy sentences in one card. All the wording comes
 * from rolePrivacyContext; the component only lays it out.
 */
import { ShieldCheck } from 'lucide-react';
import type { AuthUser } from '@/app/session/types';
import { Card } from '@/app/ui/Card';
import { rolePrivacyContext } from './rolePrivacyContext';
import './PrivacyContextSection.css';

/**
 * A null user is passed on as it is, so rolePrivacyContext has to supply a name, a role label and
 * details for that case too. Each sentence serves as its own React key, which requires that no
 * sentence occurs twice in one list.
 */
export function PrivacyContextSection({ user }: { user: AuthUser | null }) {
  const { name, roleLabel, details } = rolePrivacyContext(user);
  return (
    <Card eyebrow="Privacy context for this session" title={`${name} · ${roleLabel}`}>
      <ul className="privacy-context">
        {details.map((sentence) => (
          <li key={sentence}>
            <ShieldCheck size={18} aria-hidden />
            {sentence}
          </li>
        ))}
      </ul>
    </Card>
  );
}
