import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import type { SchoolContext } from '@/app/access/types';
import { FloatingSearchButton } from '@/app/search/FloatingSearchButton';
import { GlobalSearchDialog, type MenuEntry } from '@/app/search/GlobalSearchDialog';
import type { MenuGroup } from './menuGroups';

function menuEntries(menu: MenuGroup[]): MenuEntry[] {
  return menu.flatMap(({ label: subtitle, items }) =>
    items.map(([path, title]) => ({ id: `menu-${path}`, type: 'menu', title, subtitle, path })),
  );
}

/** The search over the user's menu and records, and what opens it: its button, and Ctrl+K on every page. */
export function Search({ context, menu }: { context: SchoolContext; menu: MenuGroup[] }) {
  const navigate = useNavigate();
  const [open, setOpen] = useState(false);

  useEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      const withControl = event.ctrlKey !== event.metaKey && !event.altKey && !event.shiftKey;
      if (!withControl || event.key.toLowerCase() !== 'k') return;
      event.preventDefault();
      // What is typed into an open dialog would be lost with the page that it stands on.
      if (!document.querySelector('.modal-dialog-layer')) setOpen(true);
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);

  return (
    <>
      <GlobalSearchDialog
        open={open}
        onClose={() => setOpen(false)}
        onNavigate={navigate}
        schoolId={context.school?.id}
        schoolYearId={context.school_year?.id}
        menuEntries={menuEntries(menu)}
      />
      <FloatingSearchButton onOpen={() => setOpen(true)} />
    </>
  );
}
