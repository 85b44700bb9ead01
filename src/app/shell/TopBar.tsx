import { Menu } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '@/app/ui/IconButton';
import { sidebarId } from './Sidebar';
import type { SidebarState } from './useSidebar';
import './TopBar.css';

type Props = { title: string; school: string; sidebar: SidebarState; children: ReactNode };

export function TopBar({ title, school, sidebar, children }: Props) {
  return (
    <header className="top-bar navy-frame" data-print="hide">
      <IconButton
        icon={Menu}
        label={sidebar.shown ? 'Hide sidebar' : 'Show sidebar'}
        aria-expanded={sidebar.shown}
        aria-controls={sidebarId}
        onClick={sidebar.toggle}
      />
      <div className="top-bar__title">
        <strong>{title}</strong>
        <small title={school}>{school}</small>
      </div>
      {children}
    </header>
  );
}
