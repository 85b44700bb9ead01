import { useRef } from 'react';
import { NavLink, useLocation } from 'react-router';
import type { AccessFlags } from '@/app/access/types';
import { useChosenTabInSight } from '@/app/ui/useChosenTabInSight';
import { workspaceTabAllowed, workspaceTabsFor } from './tabsOfPage';
import './WorkspaceTabs.css';

const exactTabs = ['/library', '/inventory/dashboard'];

/** The pages of the library or the inventory, side by side above each of them. */
export function WorkspaceTabs({ access }: { access: AccessFlags }) {
  const { pathname } = useLocation();
  const row = useRef<HTMLElement>(null);
  useChosenTabInSight(row, pathname);
  const set = workspaceTabsFor(pathname);
  if (!set) return null;
  return (
    <nav className="workspace-tabs" aria-label={set.label} ref={row} data-print="hide">
      <span className="workspace-tabs__caption">{set.caption}</span>
      {set.tabs
        .filter(([, , , key]) => workspaceTabAllowed(access, key))
        .map(([path, label, Icon]) => (
          <NavLink key={path} to={path} end={exactTabs.includes(path)} title={label}>
            <Icon size={16} />
            {label}
          </NavLink>
        ))}
    </nav>
  );
}
