import type { LucideIcon } from 'lucide-react';
import { Link } from 'react-router';
import './Tabs.css';

type Props = {
  label: string;
  items: readonly { to: string; label: string; icon?: LucideIcon; current?: boolean }[];
};

/** Tabs that lead to other addresses. */
export function TabLinks({ label, items }: Props) {
  const leadsAway = !items.some(({ current }) => current);
  return (
    <nav className="tabs" aria-label={label} data-away={leadsAway || undefined} data-print="hide">
      {items.map(({ to, label: text, icon: Icon, current }) => (
        <Link key={to} to={to} className="tabs__tab" aria-current={current ? 'page' : undefined}>
          {Icon && <Icon size={16} aria-hidden />}
          {text}
        </Link>
      ))}
    </nav>
  );
}
