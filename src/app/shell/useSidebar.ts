import { useEffect, useState } from 'react';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { closeOnBack } from '@/app/ui/closeOnBack';
import { lockPageScroll } from '@/app/ui/lockPageScroll';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { useRest } from '@/app/ui/useRest';

const hiddenKey = 'nimbra:tavrel:sidebar-hidden:v1';

/** Beside the page on a wide window, where the user may hide it for good; a drawer over the page on a narrow one. */
export function useSidebar() {
  const wide = useMediaQuery('desk');
  const [hidden, setHidden] = useState(() => readStorageSafely(pageStorage('local'), hiddenKey) === 'true');
  const [drawerOpen, setDrawerOpen] = useState(false);
  useRest(drawerOpen);

  useEffect(() => {
    if (wide) setDrawerOpen(false);
  }, [wide]);

  useEffect(() => {
    if (!drawerOpen) return;
    const close = () => setDrawerOpen(false);
    const endBack = closeOnBack(close);
    const unlockPageScroll = lockPageScroll();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented) close();
    };
    window.addEventListener('keydown', onKeyDown);
    // Forward leads to another page, which the drawer must not cover.
    window.addEventListener('popstate', close);
    return () => {
      endBack();
      unlockPageScroll();
      window.removeEventListener('keydown', onKeyDown);
      window.removeEventListener('popstate', close);
    };
  }, [drawerOpen]);

  function toggle() {
    if (!wide) {
      setDrawerOpen(!drawerOpen);
      return;
    }
    setHidden(!hidden);
    writeStorageSafely(pageStorage('local'), hiddenKey, String(!hidden));
  }

  return { wide, shown: wide ? !hidden : drawerOpen, drawerOpen, toggle, close: () => setDrawerOpen(false) };
}

export type SidebarState = ReturnType<typeof useSidebar>;
