import { ChevronDown } from 'lucide-react';
import { useId } from 'react';
import { Link, useLocation } from 'react-router';
import type { MenuGroup, MenuItem } from './menuGroups';

type Props = { group: MenuGroup; collapsed: boolean; onToggle: () => void; onFollow: () => void };

/** Pages that belong to an item whose address theirs doesn't begin with. */
const itemOfPage: Record<string, string> = { '/certificates/honors': '/certificates/attendance' };

function placeOf(path: string, [itemPath, , , exact]: MenuItem): 'page' | 'true' | undefined {
  if (path === itemPath) return 'page';
  if (itemOfPage[path] === itemPath) return 'true';
  return !exact && path.startsWith(`${itemPath}/`) ? 'true' : undefined;
}

export function MenuGroupSection({ group, collapsed, onToggle, onFollow }: Props) {
  const { pathname } = useLocation();
  const listId = useId();
  const holdsPage = group.items.some((item) => placeOf(pathname, item));

  return (
    <section className="sidebar__group">
      <button
        type="button"
        className={`sidebar__heading ${collapsed && holdsPage ? 'sidebar__heading--current' : ''}`.trim()}
        aria-expanded={!collapsed}
        aria-controls={listId}
        onClick={onToggle}
      >
        {group.label}
        <ChevronDown size={15} aria-hidden />
      </button>
      <ul id={listId} hidden={collapsed}>
        {!collapsed &&
          group.items.map((item) => {
            const [path, label, Icon] = item;
            return (
              <li key={path}>
                <Link
                  className="sidebar__link"
                  to={path}
                  aria-current={placeOf(pathname, item)}
                  onClick={onFollow}
                >
                  <Icon size={17} />
                  {label}
                </Link>
              </li>
            );
          })}
      </ul>
    </section>
  );
}
