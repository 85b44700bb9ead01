/*
 * Renders one menu group as a heading button that folds and unfolds its links. The parent holds
 * the folded state and the marked item, and hears of presses through `onToggle` and `onFollow`.
 */
import { ChevronDown } from 'lucide-react';
import { useId } from 'react';
import { Link, useLocation } from 'react-router';
import type { MenuGroup } from './menuGroups';
import { placeOf } from './openItemOf';

type Props = {
  group: MenuGroup;
  /** The address of the item that is marked, in whichever group. */
  openItem: string | undefined;
  collapsed: boolean;
  onToggle: () => void;
  onFollow: () => void;
};

export function MenuGroupSection({ group, openItem, collapsed, onToggle, onFollow }: Props) {
  const { pathname } = useLocation();
  const listId = useId();
  // While the group is folded its links aren't rendered, so the heading carries the mark for the
  // open item instead.
  const holdsPage = group.items.some(([path]) => path === openItem);

  // The list element stays in place when folded, only hidden and empty, so that `aria-controls`
  // still points to an existing id.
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
            // The visible mark compares the path with `openItem`, but `aria-current` comes from
            // `placeOf` and the current address.
            const [path, label, Icon] = item;
            return (
              <li key={path}>
                <Link
                  className={`sidebar__link ${path === openItem ? 'sidebar__link--open' : ''}`.trim()}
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
