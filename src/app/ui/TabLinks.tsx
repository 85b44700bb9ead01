/*
 * Draws router links as a row of tabs; the caller marks the open one with `current`, and its
 * address goes to the hook that minds the row.
 */
import type { LucideIcon } from 'lucide-react';
import { useRef } from 'react';
import { Link } from 'react-router';
import { useChosenTabInSight } from './useChosenTabInSight';
import './Tabs.css';

type Props = {
  label: string;
  items: readonly { to: string; label: string; icon?: LucideIcon; current?: boolean }[];
};

/** Tabs that lead to other addresses. */
export function TabLinks({ label, items }: Props) {
  const row = useRef<HTMLElement>(null);
  const open = items.find(({ current }) => current);
  useChosenTabInSight(row, open?.to);
  // React would write a false `data-away` as text, so undefined leaves the attribute out while a
  // tab is open.
  return (
    <nav className="tabs" aria-label={label} ref={row} data-away={!open || undefined} data-print="hide">
      {items.map(({ to, label: text, icon: Icon, current }) => (
        <Link key={to} to={to} className="tabs__tab" aria-current={current ? 'page' : undefined}>
          {Icon && <Icon size={16} aria-hidden />}
          {text}
        </Link>
      ))}
    </nav>
  );
}
