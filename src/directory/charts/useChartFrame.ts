/*
 * Holds the view of a chart sheet: its measured size, its zoom and whether it fills the screen.
 * The caller attaches the three refs, and fitSheet reads viewport and sheet to choose the zoom. A
 * fit follows on the next frame when the data changes, and after a short pause through fitSoon
 * when full screen or the window's width does.
 */
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { OrganizationChart } from '../chartRecords';
import { sheetWidth } from './posterLayout';

const smallest = 0.35;
const largest = 1.6;
const largestFitted = 1.3;
/** Until a browser has changed to full screen and back. */
const settling = 120;

/**
 * If least is above most, most wins: very large text can't push a fit past 1.3.
 */
const within = (zoom: number, most: number, least = smallest) => Math.min(most, Math.max(least, zoom));

/** Whoever has set larger text gets larger names, and scrolls to the people at the sides. */
function smallestFitted(): number {
  const textSize = Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
  // At 16 pixels the limit is 0.35, at 24 it is 0.525. Smaller text doesn't lower it.
  return smallest * Math.max(1, textSize / 16);
}

/** The window onto the sheet: how large the sheet is shown, and whether the window fills the screen. */
export function useChartFrame(data: OrganizationChart) {
  const frame = useRef<HTMLElement>(null);
  const viewport = useRef<HTMLElement>(null);
  const sheet = useRef<HTMLDivElement>(null);
  const [zoom, setZoom] = useState(0.82);
  const [size, setSize] = useState({ width: sheetWidth, height: sheetWidth / Math.SQRT2 });
  const [isFullScreen, setFullScreen] = useState(false);
  const [fillsWindow, setFillsWindow] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const nextFrame = useRef(0);

  useLayoutEffect(() => {
    const content = sheet.current;
    if (!content) return;
    const observer = new ResizeObserver(() =>
      setSize({ width: content.offsetWidth, height: content.offsetHeight }),
    );
    observer.observe(content);
    return () => observer.disconnect();
  }, []);

  const fitSheet = useCallback((behavior: ScrollBehavior = 'smooth') => {
    const view = viewport.current;
    const width = sheet.current?.scrollWidth;
    if (!view || !width) return;
    // A view 1226 pixels wide shows a sheet of 2380 at (1226 - 36) / 2380 = 0.5.
    const fitted = within((view.clientWidth - 36) / width, largestFitted, smallestFitted());
    setZoom(fitted);
    cancelAnimationFrame(nextFrame.current);
    // Waits a frame so that the new zoom can be rendered first, then centres a sheet that is still
    // too wide.
    nextFrame.current = requestAnimationFrame(() =>
      view.scrollTo({ top: 0, left: Math.max(0, (width * fitted - view.clientWidth) / 2), behavior }),
    );
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another chart has another size
  useEffect(() => {
    // nextFrame also holds the scroll that fitSheet asks for, so the cleanup cancels either one.
    nextFrame.current = requestAnimationFrame(() => fitSheet('instant'));
    return () => cancelAnimationFrame(nextFrame.current);
  }, [data, fitSheet]);

  const fitSoon = useCallback(() => {
    // Each call starts the wait anew, so a burst of resizes ends in one fit.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => fitSheet('instant'), settling);
  }, [fitSheet]);

  useEffect(() => {
    const follow = () => {
      setFullScreen(Boolean(frame.current) && document.fullscreenElement === frame.current);
      fitSoon();
    };
    document.addEventListener('fullscreenchange', follow);
    return () => {
      document.removeEventListener('fullscreenchange', follow);
      clearTimeout(timer.current);
    };
  }, [fitSoon]);

  // A phone is turned. Its address bar changes the height alone.
  useEffect(() => {
    let width = window.innerWidth;
    const follow = () => {
      if (window.innerWidth !== width) fitSoon();
      width = window.innerWidth;
    };
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, [fitSoon]);

  async function toggleFullScreen() {
    if (document.fullscreenElement) return document.exitFullscreen();
    try {
      // Thrown only to reach the catch, which turns fillsWindow off again.
      if (fillsWindow) throw new Error('This browser has no full screen.');
      await frame.current?.requestFullscreen();
    } catch {
      // Also reached when the browser refuses full screen. Filling the window fires no
      // fullscreenchange, so the fit is started here.
      setFillsWindow(!fillsWindow);
      fitSoon();
    }
  }

  return {
    frame,
    viewport,
    sheet,
    size,
    zoom,
    setZoom: (wanted: number) => setZoom(within(wanted, largest)),
    fitSheet,
    isFullScreen: isFullScreen || fillsWindow,
    fillsWindow,
    toggleFullScreen,
  };
}
