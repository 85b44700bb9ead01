import { useEffect, useRef } from 'react';
import { useNavigationType } from 'react-router';

/**
 * Who opens a page begins at its top, and in the page, not in the sixty links below its entry in the menu. A page or
 * dialog that has taken the focus by itself keeps it. On the way back the browser finds the former place.
 */
export function useFocusOnNewPage(pathname: string) {
  const main = useRef<HTMLElement>(null);
  const shown = useRef(pathname);
  const way = useNavigationType();
  useEffect(() => {
    if (shown.current === pathname) return;
    shown.current = pathname;
    if (way !== 'POP') window.scrollTo(0, 0);
    const focused = document.activeElement;
    if (main.current?.contains(focused) || focused?.closest('dialog, [role="dialog"]')) return;
    main.current?.focus({ preventScroll: true });
  }, [pathname, way]);
  return main;
}
