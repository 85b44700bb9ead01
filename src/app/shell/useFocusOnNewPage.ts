import { useEffect, useRef } from 'react';

/**
 * Who opens a page from the menu goes on in the page, not in the sixty links below that entry. A page or dialog that
 * has taken the focus by itself keeps it.
 */
export function useFocusOnNewPage(pathname: string) {
  const main = useRef<HTMLElement>(null);
  const shown = useRef(pathname);
  useEffect(() => {
    if (shown.current === pathname) return;
    shown.current = pathname;
    const focused = document.activeElement;
    if (main.current?.contains(focused) || focused?.closest('dialog, [role="dialog"]')) return;
    main.current?.focus({ preventScroll: true });
  }, [pathname]);
  return main;
}
