import { useEffect, useRef } from 'react';
import { useNavigationType } from 'react-router';

/**
 * Who opens a page begins at its top, and in the page, not in the sixty links below its entry in the menu. A page or
 * dialog that has taken the focus by itself keeps it. On the way back the browser finds the former place.
 * Another view of the same page may have taken away what was pressed: then one goes on in the page too.
 */
export function useFocusOnNewPage(pathname: string, search: string) {
  const main = useRef<HTMLElement>(null);
  const shown = useRef({ pathname, search });
  const way = useNavigationType();
  useEffect(() => {
    const { pathname: page, search: view } = shown.current;
    shown.current = { pathname, search };
    const isNewPage = page !== pathname;
    const focused = document.activeElement;
    if (isNewPage && way !== 'POP') window.scrollTo(0, 0);
    if (!isNewPage && (view === search || focused !== document.body)) return;
    if (main.current?.contains(focused) || focused?.closest('dialog, [role="dialog"]')) return;
    main.current?.focus({ preventScroll: true });
  }, [pathname, search, way]);
  return main;
}
