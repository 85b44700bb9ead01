import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Link, useLocation } from 'react-router';
import { BrandMark } from '@/app/ui/BrandMark';
import { IconButton } from '@/app/ui/IconButton';
import { MenuGroupSection } from './MenuGroupSection';
import type { MenuGroup } from './menuGroups';
import { openItemOf } from './openItemOf';
import { useCollapsedGroups } from './useCollapsedGroups';
import './Sidebar.css';

export const sidebarId = 'nimbra-navigation';

type Props = {
  menu: MenuGroup[];
  unread: number;
  access: string;
  /** Lies over the page on a narrow window, and can be closed there. */
  drawer: boolean;
  onClose: () => void;
  /** What the top bar has no room for. */
  tools?: ReactNode;
};

export function Sidebar({ menu, unread, access, drawer, onClose, tools }: Props) {
  const { isCollapsed, toggle } = useCollapsedGroups();
  const { pathname } = useLocation();
  const openItem = openItemOf(menu, pathname);
  const sidebar = useRef<HTMLElement>(null);
  const menuList = useRef<HTMLElement>(null);

  // A link or the search may lead to a page whose entry is out of sight; what is in sight stays where it is.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new page moves the mark that is looked up here
  useEffect(() => {
    const list = menuList.current;
    const here = list?.querySelector<HTMLElement>('[aria-current="page"]');
    if (!list || !here) return;
    const place = here.offsetTop - list.scrollTop;
    const isInSight = place > here.offsetHeight && place < list.clientHeight - here.offsetHeight;
    if (!isInSight) list.scrollTop = here.offsetTop - list.clientHeight / 2;
  }, [pathname]);

  useEffect(() => {
    if (!drawer) return;
    const opener = document.activeElement;
    sidebar.current?.querySelector('button')?.focus();
    return () => {
      if (opener instanceof HTMLElement) opener.focus();
    };
  }, [drawer]);

  return (
    <aside
      id={sidebarId}
      ref={sidebar}
      className={`sidebar navy-frame ${drawer ? 'sidebar--drawer' : ''}`.trim()}
      data-print="hide"
    >
      <div className="sidebar__top">
        <Link to="/" onClick={onClose}>
          <BrandMark compact inverse badgeCount={unread} />
        </Link>
        {drawer && <IconButton icon={X} label="Close navigation" onClick={onClose} />}
      </div>
      <p className="sidebar__access">
        <span>Current access</span>
        <strong>{access}</strong>
      </p>
      {tools && <div className="sidebar__tools">{tools}</div>}
      <nav ref={menuList} className="sidebar__menu" aria-label="Main menu">
        {menu.map((group) => (
          <MenuGroupSection
            key={group.label}
            group={group}
            openItem={openItem}
            collapsed={isCollapsed(group.label)}
            onToggle={() => toggle(group.label)}
            onFollow={onClose}
          />
        ))}
        <p className="sidebar__help">
          <strong>Shared Nimbra identity</strong>
          Roles, schools, learners, and teachers stay connected.
        </p>
      </nav>
    </aside>
  );
}
