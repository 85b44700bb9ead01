/*
 * Shows a card of icon links to the learner's records, leaving out those that the access flags
 * don't allow. The visible text is hidden from screen readers, because the link's own label
 * already says it.
 */
import { Award, CalendarCheck, CalendarDays, FileText, type LucideIcon, Users } from 'lucide-react';
import { Link } from 'react-router';
import type { AccessFlags } from '@/app/access/types';
import { Card } from '@/app/ui/Card';
import './MyRecordsShortcuts.css';

/**
 * Naming the two flags lets TypeScript check `access[flag]`.
 */
type Shortcut = { label: string; to: string; icon: LucideIcon; flag?: 'canViewSf9' | 'canViewCertificates' };

/**
 * An entry without a flag is shown to whoever sees the card. The path is also the React key, so no
 * two entries may share one.
 */
const shortcuts: readonly Shortcut[] = [
  { label: 'Class program', to: '/class-program', icon: CalendarDays },
  { label: 'Attendance', to: '/attendance', icon: CalendarCheck },
  { label: 'SF9 report card', to: '/reports/sf9', icon: FileText, flag: 'canViewSf9' },
  { label: 'Teachers', to: '/teachers', icon: Users },
  { label: 'Certificates', to: '/certificates/attendance', icon: Award, flag: 'canViewCertificates' },
];

/** Where learners and their families find the learner's records. */
export function MyRecordsShortcuts({ access }: { access: AccessFlags }) {
  return (
    <Card eyebrow="My records" title="Learner and family workspace">
      <nav className="records-shortcuts" aria-label="My records shortcuts">
        {shortcuts
          .filter(({ flag }) => !flag || access[flag])
          .map(({ label, to, icon: Icon }) => (
            <Link key={to} className="icon-button" to={to} title={label} aria-label={label}>
              <Icon size={22} aria-hidden />
              <small aria-hidden>{label}</small>
            </Link>
          ))}
      </nav>
    </Card>
  );
}
