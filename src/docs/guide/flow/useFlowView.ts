import { useLayoutEffect, useRef } from 'react';

/** What is seen of the chart through its window. */
export function useFlowView(zoom: number) {
  const viewport = useRef<HTMLDivElement>(null);

  // What is in the middle stays there.
  const shownAt = useRef(zoom);
  useLayoutEffect(() => {
    const growth = zoom / shownAt.current - 1;
    shownAt.current = zoom;
    const area = viewport.current;
    area?.scrollBy({
      top: growth * (area.scrollTop + area.clientHeight / 2),
      left: growth * (area.scrollLeft + area.clientWidth / 2),
      behavior: 'instant',
    });
  }, [zoom]);

  /** Shows the newest part once it is drawn: its beginning, where it is longer than the window. */
  function showNewest() {
    setTimeout(() => {
      const area = viewport.current;
      const newest = [...(area?.querySelectorAll('.flow-canvas > :not(.flow-rights)') ?? [])].at(-1);
      if (!area || !newest) return;
      const covered = area.querySelector('.flow-rights')?.getBoundingClientRect().height ?? 0;
      const below = newest.getBoundingClientRect().top - area.getBoundingClientRect().top;
      area.scrollTo({
        top: area.scrollTop + below - covered,
        left: (area.scrollWidth - area.clientWidth) / 2,
      });
      // What was pressed may be gone.
      if (document.activeElement === document.body) area.focus({ preventScroll: true });
    }, 40);
  }

  function toggleFullScreen() {
    const change = document.fullscreenElement
      ? document.exitFullscreen()
      : viewport.current?.requestFullscreen?.();
    // The page is as useful without.
    change?.catch(() => undefined);
  }

  const showStart = () => viewport.current?.scrollTo({ top: 0, left: 0 });
  return { viewport, showNewest, showStart, toggleFullScreen };
}
